/*
 * Turns the state of a consultation into the sentence and tone shown above the court's page, and
 * into the label of the capture action. Both functions depend on their arguments alone and keep
 * nothing between calls. The state picks the sentence; what is being looked for fills in its kind,
 * court and number.
 */
import { plural } from '../../shared/escrita.js';
import type { BuscaNoTribunal } from '../../shared/research/tribunais.js';

/**
 * Keyed by the whole union, so a new kind of search doesn't compile until it has a name here.
 */
export const NOMES_DAS_BUSCAS: Readonly<Record<BuscaNoTribunal, string>> = {
  numero: 'número',
  documento: 'CPF/CNPJ',
  nome: 'nome',
  oab: 'OAB',
};

/** What a consultation looks for, as far as the lawyer must know it. */
export interface Consultado {
  modo: 'processo' | 'busca';
  /** The lawsuit's formatted number, or empty. */
  numero: string;
  /** The court's acronym, or empty. */
  sigla: string;
  tipo: BuscaNoTribunal;
  valor: string;
  /**
   * While waiting, a search puts this in parentheses, with a default if empty; a lawsuit sets it
   * as a sentence of its own, so it must bring its own full stop.
   */
  dica: string;
}

/** What stands above the page: what the court asks of the lawyer, or what the window does with his answer. */
export type EstadoBarra =
  | { tipo: 'aguardando' | 'buscando' | 'preenchido' | 'pronto' | 'lendo' | 'de_volta' }
  | { tipo: 'pronto_busca'; quantos: number }
  | { tipo: 'outro'; numero: string }
  | { tipo: 'auto_falhou' | 'erro'; mensagem: string }
  | {
      /**
       * Only the verification text depends on auto; the login text is the same either way.
       */
      tipo: 'verificacao' | 'login';
      /** The search is already filled in. */
      auto?: boolean;
      /** The update of the followed lawsuits opened the window, not the lawyer. */
      contexto?: string;
    };

export type Tom = '' | 'pronto' | 'aviso' | 'erro';

/**
 * Shared by the label and the de_volta sentence that quotes it, so the two can't drift apart.
 */
const NADA_ENCONTRADO = 'Nada encontrado';
/**
 * The de_volta state wins over the mode. Without a state, the answer is the reading label of the
 * mode.
 */
export function rotuloDeCaptura(modo: Consultado['modo'], tipo?: EstadoBarra['tipo']): string {
  if (tipo === 'de_volta') return NADA_ENCONTRADO;
  return modo === 'busca' ? 'Ler os resultados' : 'Ler o processo';
}

/** What the bar says, and in which tone. */
export function textoDaBarra(estado: EstadoBarra, consultado: Consultado): [texto: string, tom: Tom] {
  const { modo, numero, sigla, valor, dica } = consultado;
  const tipo = NOMES_DAS_BUSCAS[consultado.tipo];
  const capturar = `clique em “${rotuloDeCaptura(modo)}”`;
  // Carries its own leading space, so an empty acronym leaves no gap: "TJSP" gives "por OAB no
  // TJSP", and an empty one just "por OAB".
  const lugar = sigla && ` no ${sigla}`;
  const tribunal = `O ${sigla || 'tribunal'}`;
  // Names the followed lawsuit, since the lawyer didn't open this window himself. The "in" check
  // is needed because most states have no contexto.
  const daAtualizacao = (texto: string) =>
    'contexto' in estado && estado.contexto === 'atualizacao'
      ? `Atualização automática do processo ${numero}: ${texto}`
      : texto;

  // No default case: under strict null checks, a new state without a text of its own fails to
  // compile.
  switch (estado.tipo) {
    case 'aguardando':
      return modo === 'busca'
        ? [
            `Pesquise por ${tipo}${lugar} (${dica || 'resolva a verificação, se aparecer'}). O Vestorin lê a lista sozinho (ou ${capturar}).`,
            '',
          ]
        : [
            `Resolva a verificação (se aparecer) e abra a tela do processo ${numero}${lugar}. ${dica && `${dica} `}O Vestorin a lê sozinho (ou ${capturar}).`,
            '',
          ];
    // The lawsuit's number stands in when the searched value is empty.
    case 'buscando':
      return [`O Vestorin está pesquisando${lugar} por ${tipo}: ${valor || numero}.`, ''];
    case 'preenchido':
      return [`A busca está preenchida com ${valor}. Confira, resolva a verificação, se houver, e pesquise.`, ''];
    case 'verificacao':
      return [
        daAtualizacao(
          estado.auto
            ? `${tribunal} pediu verificação. A busca já está preenchida: resolva a verificação e pesquise. O Vestorin lê o resultado sozinho.`
            : 'O tribunal pediu verificação. Resolva-a na página: o Vestorin lê o resultado sozinho.',
        ),
        'aviso',
      ];
    case 'login':
      return [
        daAtualizacao(
          `${tribunal} pediu login. Entre com o seu acesso e pesquise: o Vestorin lê o resultado e não guarda a senha.`,
        ),
        'aviso',
      ];
    case 'de_volta':
      return [
        `${tribunal} voltou ao formulário. Se avisou que o código estava errado, tente de novo; se não disse nada, é porque não encontrou: clique em “${NADA_ENCONTRADO}”.`,
        'aviso',
      ];
    case 'auto_falhou':
      return [estado.mensagem, 'aviso'];
    case 'pronto':
      return [`O processo ${numero} está aberto. Clique em “${rotuloDeCaptura(modo)}”.`, 'pronto'];
    case 'pronto_busca':
      return [
        `${plural(estado.quantos, 'processo', 'processos')} na página. Clique em “${rotuloDeCaptura(modo)}” para escolher quais monitorar.`,
        'pronto',
      ];
    // Two numbers meet here: the state's is the one on the screen, the other is the one asked for.
    case 'outro':
      return [
        `Esta tela é do processo ${estado.numero}, não do ${numero}. Use “← Voltar” até a tela do processo certo.`,
        'aviso',
      ];
    case 'lendo':
      return ['Lendo a tela…', ''];
    case 'erro':
      return [estado.mensagem, 'erro'];
  }
}
