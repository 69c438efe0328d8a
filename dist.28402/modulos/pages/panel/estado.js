const daPagina = new URLSearchParams(location.search);
const estado = {
  /** The key of the page shown; only navigation sets it. */
  atual: 'dashboard',
  dados: {
    processos: [],
    prazos: [],
    colaboradores: [],
    departamentos: [],
    financeiro: [],
    agenda: [],
    config: {
      nome: '',
      email: '',
      telefone: '',
      observacoes: '',
      nomePerfil: '',
      telefonePerfil: '',
      enderecoPerfil: '',
    },
    clientes: [],
    documentos: [],
  },
  /** The lawsuit that the panel's address names, until the first click in the menu. */
  escopo: daPagina.get('processoId') || null,
  /** A process id, `administrativo`, or a department id on the portfolio page. */
  financeiroEscopo: daPagina.get('processoId') || null,
  /** Inclusive days, empty where the period is open. */
  filtrosDatas: { inicio: '', fim: '' },
  filtroVisaoColaborador: null,
  filtroIndicador: null,
  /** The collaborator whose notices the menu counts. */
  perfilId: '',
};
function atualizarContadorAvisos(avisos) {
  const contador = document.getElementById('contadorAvisos');
  if (!contador) return;
  const naoLidos = avisos.filter(({ lida }) => lida !== true).length;
  contador.textContent = naoLidos ? String(naoLidos) : '';
  contador.hidden = !naoLidos;
}

export { atualizarContadorAvisos, estado };
