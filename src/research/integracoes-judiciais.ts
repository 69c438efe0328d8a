/*
 * Gives a fixed table, in Portuguese, of the court systems and public services that the program
 * reads, how far each reading goes and what it depends on. One function builds it afresh at each
 * call, with no network access and no state kept between calls, so a caller that changes its copy
 * doesn't touch the next one's. Its single input, a switch for the court statistics, decides one
 * cell of linhas; all other text is constant. The list in fontesDocumentadas stands apart: it
 * pairs services with a page address and a short note on their use, and nothing in linhas is
 * derived from it.
 */
import type { DiagnosticoIntegracoes } from '../shared/research/pesquisa.js';

/**
 * What the links to the courts cover, as they are programmed. Whether a court answers now, only a search can tell.
 */
export function obter({ datajudLaboratorio = false } = {}): DiagnosticoIntegracoes {
  // Both the argument and its field have defaults: obter() and obter({}) give the DataJud row
  // 'Desligado', and only a truthy datajudLaboratorio gives 'Ativo'. The defaults fill in for
  // undefined alone, so null as the argument would throw at the destructuring. Order matters in
  // linhas: a test reads the DataJud row by its index 7, so a row put in or taken out above it
  // must move that index too.
  return {
    aviso: 'Se um tribunal responde agora, só uma pesquisa mostra.',
    atualizacao: 'Janeiro de 2027',
    linhas: [
      {
        nome: 'PJe',
        situacao: 'Parcial',
        detalhe:
          'Lê a consulta pública do tribunal. Com o acesso do advogado, também partes, movimentações e intimações pendentes; autos e documentos, não.',
        dependencia: 'Acesso do advogado, em Configurações e backup',
      },
      {
        nome: 'eproc',
        situacao: 'Parcial',
        detalhe: 'Lê a consulta pública do tribunal; autos e documentos, não.',
        dependencia: 'Site do tribunal',
      },
      {
        nome: 'e-SAJ',
        situacao: 'Parcial',
        detalhe: 'Lê a consulta pública do tribunal; autos e documentos, não.',
        dependencia: 'Site do tribunal',
      },
      {
        nome: 'Projudi',
        situacao: 'Parcial',
        detalhe: 'Abre a consulta pública; o advogado pesquisa nela, e o Vestorin lê o resultado.',
        dependencia: 'Site do tribunal',
      },
      {
        nome: 'Busca por OAB',
        situacao: 'Parcial',
        detalhe: 'Encontra as publicações do DJEN e, nos tribunais que pesquisam por OAB, os processos.',
        dependencia: 'DJEN e sites dos tribunais',
      },
      {
        nome: 'DJEN — publicações',
        situacao: 'Ativo',
        detalhe: 'Confere de tempos em tempos as OABs e os processos do escritório, com o Vestorin aberto.',
        dependencia: 'DJEN',
      },
      {
        nome: 'Serviços dos tribunais para programas',
        situacao: 'Parcial',
        detalhe: 'TJMRS por CPF, CNPJ e número; TRE-AP por número.',
        dependencia: 'Tribunal',
      },
      {
        nome: 'DataJud (CNJ)',
        situacao: datajudLaboratorio ? 'Ativo' : 'Desligado',
        detalhe: 'Dados e movimentações de cada processo, pelo número, com algumas semanas de atraso.',
        dependencia: 'Uso comercial só com autorização do CNJ (Portaria 374/2026)',
      },
      {
        nome: 'Monitoramento com o computador desligado',
        situacao: 'Não há',
        detalhe: 'O servidor do escritório monitora enquanto estiver ligado.',
        dependencia: 'Servidor do escritório',
      },
    ],
    fontesDocumentadas: [
      {
        nome: 'TJAM — serviços do SAJ e do Projudi',
        situacao: 'o Vestorin ainda não o usa',
        url: 'https://www.tjam.jus.br/',
      },
      {
        nome: 'TRE-PA — consulta processual',
        situacao: 'o Vestorin ainda não o usa',
        url: 'https://www.tre-pa.jus.br/',
      },
      {
        nome: 'TJPR — movimentações públicas',
        situacao: 'o Vestorin ainda não o usa',
        url: 'https://www.tjpr.jus.br/',
      },
      {
        nome: 'TJRJ — MNI e dados abertos auxiliares',
        situacao: 'pede credenciamento',
        url: 'https://www.tjrj.jus.br/',
      },
      {
        nome: 'CNJ — MNI/PJe',
        situacao: 'pede o acesso do advogado',
        url: 'https://docs.pje.jus.br/',
      },
      {
        nome: 'CNJ — regras do DataJud',
        situacao: 'restringem o uso comercial',
        url: 'https://atos.cnj.jus.br/',
      },
    ],
  };
}
