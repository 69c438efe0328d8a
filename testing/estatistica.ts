/** What the court statistics hold of whatever lawsuit they are asked for. */
export function estatisticaDeExemplo(corpo: string) {
  const numeroProcesso = /\d{20}/.exec(corpo)?.[0];
  const movimentos = [
    ['Distribuição', '2026-02-03'],
    ['Expedição de mandado de citação', '2026-04-18'],
    ['Julgado <procedente> o pedido', '2026-11-03'],
  ].map(([nome, dia], indice) => ({ codigo: 190 + indice, nome, dataHora: `${dia}T10:00:00.000Z` }));
  const classe = { nome: 'Procedimento Comum Cível' };
  const orgaoJulgador = { codigo: 7, nome: '3ª Vara Cível do Foro Central' };
  const dataHoraUltimaAtualizacao = '2026-12-15T03:00:00.000Z';
  const registro = {
    dataHoraUltimaAtualizacao,
    numeroProcesso,
    tribunal: 'TJSP',
    grau: 'G1',
    classe,
    orgaoJulgador,
    movimentos,
  };
  return { hits: { hits: [{ _source: registro }] } };
}
