/** The reviewer's page, told what somebody came for. */
export const enderecoDaIa = (acao: 'roteiro' | 'revisar', processoId: string, minutaId?: string): string =>
  `painel.html?${new URLSearchParams({ modulo: 'assistente', processoId, ...(minutaId && { minutaId }), acao })}`;

/** A drafted document, where it is edited and exported. */
export const enderecoDaMinuta = (id: string): string =>
  `painel.html?${new URLSearchParams({ modulo: 'minutas', minutaId: id })}`;
