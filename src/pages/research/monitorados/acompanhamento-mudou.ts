/** The list of followed lawsuits, where it is on the page, draws itself again. */
export const avisarAcompanhamento = (): unknown => window.dispatchEvent(new Event('vestorin:acompanhamento-atualizar'));
