/** What the court statistics hold of whatever lawsuit they are asked for: a record an instance, each weeks old. */
export function estatisticaDeExemplo(corpo: string) {
  // Takes the first unbroken run of twenty digits in the request. A number with dots and dashes
  // does not match and leaves numeroProcesso undefined, which JSON.stringify drops.
  const numeroProcesso = /\d{20}/.exec(corpo)?.[0];
  const comum = {
    numeroProcesso,
    tribunal: 'TJSP',
    dataHoraUltimaAtualizacao: '2026-12-15T03:00:00.000Z',
    dataAjuizamento: '20260203101500',
    sistema: { codigo: 3, nome: 'SAJ' },
    formato: { codigo: 1, nome: 'Eletrônico' },
    nivelSigilo: 0,
  };
  // Codes follow the position, so three acts get 190, 191 and 192 in either instance; acts are to
  // be told apart by name.
  const movimentosDe = (...atos: readonly (readonly [nome: string, dia: string])[]) =>
    atos.map(([nome, dia], indice) => ({ codigo: 190 + indice, nome, dataHora: `${dia}T10:00:00.000Z` }));
  const registros = [
    {
      ...comum,
      grau: 'G1',
      classe: { codigo: 7, nome: 'Procedimento Comum Cível' },
      orgaoJulgador: { codigo: 7, nome: '3ª Vara Cível do Foro Central' },
      movimentos: movimentosDe(
        ['Distribuição', '2026-02-03'],
        ['Expedição de mandado de citação', '2026-04-18'],
        ['Julgado <procedente> o pedido', '2026-11-03'],
      ),
    },
    {
      ...comum,
      grau: 'G2',
      classe: { codigo: 202, nome: 'Agravo de Instrumento' },
      orgaoJulgador: { codigo: 31, nome: '5ª Câmara de Direito Privado' },
      movimentos: movimentosDe(['Distribuição', '2026-05-06'], ['Não-Provimento', '2026-08-20']),
    },
  ];
  // Has the shape of an Elasticsearch reply, with each record under _source. The total is counted
  // from the list, so the two agree when a record is added.
  return {
    took: 1555,
    timed_out: false,
    _shards: { total: 20, successful: 20, skipped: 0, failed: 0 },
    hits: { total: { value: registros.length, relation: 'eq' }, hits: registros.map((_source) => ({ _source })) },
  };
}
