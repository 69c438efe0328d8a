import { plural } from '../../shared/escrita.js';
import type { BuscaNoTribunal } from '../../shared/research/tribunais.js';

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
  dica: string;
}

/** What stands above the page: what the court asks of the lawyer, or what the window does with his answer. */
export type EstadoBarra =
  | { tipo: 'aguardando' | 'buscando' | 'preenchido' | 'pronto' | 'lendo' | 'de_volta' }
  | { tipo: 'pronto_busca'; quantos: number }
  | { tipo: 'outro'; numero: string }
  | { tipo: 'auto_falhou' | 'erro'; mensagem: string }
  | {
      tipo: 'verificacao' | 'login';
      /** The search is already filled in. */
      auto?: boolean;
      /** The update of the followed lawsuits opened the window, not the lawyer. */
      contexto?: string;
    };

export type Tom = '' | 'pronto' | 'aviso' | 'erro';

const NADA_ENCONTRADO = 'Nada encontrado';
export function rotuloDeCaptura(modo: Consultado['modo'], tipo?: EstadoBarra['tipo']): string {
  if (tipo === 'de_volta') return NADA_ENCONTRADO;
  return modo === 'busca' ? 'Capturar resultados' : 'Capturar e atualizar';
}

/** What the bar says, and in which tone. */
export function textoDaBarra(estado: EstadoBarra, consultado: Consultado): [texto: string, tom: Tom] {
  const { modo, numero, sigla, valor, dica } = consultado;
  const tipo = NOMES_DAS_BUSCAS[consultado.tipo];
  const capturar = `clique em “${rotuloDeCaptura(modo)}”`;
  const lugar = sigla && ` no ${sigla}`;
  const tribunal = `O ${sigla || 'tribunal'}`;
  const daAtualizacao = (texto: string) =>
    'contexto' in estado && estado.contexto === 'atualizacao'
      ? `Atualização automática do processo ${numero}: ${texto}`
      : texto;

  switch (estado.tipo) {
    case 'aguardando':
      return modo === 'busca'
        ? [
            `Pesquise por ${tipo}${lugar} (${dica || 'resolva a verificação, se aparecer'}). Quando a lista de processos aparecer, o Vestorin lê sozinho (ou ${capturar}).`,
            '',
          ]
        : [
            `Resolva a verificação (se aparecer) e abra a tela do processo ${numero}${lugar}. ${dica && `${dica} `}Quando ela aparecer, o Vestorin lê sozinho (ou ${capturar}).`,
            '',
          ];
    case 'buscando':
      return [
        `🤖 O robô está pesquisando${lugar} por ${tipo}: ${valor || numero}. Se o tribunal pedir verificação ou login, o aviso aparece aqui.`,
        '',
      ];
    case 'preenchido':
      return [
        `Preenchi o campo de busca com ${valor}. Confira, resolva a verificação (se houver) e clique em pesquisar no site do tribunal.`,
        '',
      ];
    case 'verificacao':
      return [
        daAtualizacao(
          estado.auto
            ? `${tribunal} pediu a verificação (CAPTCHA). O Vestorin já preencheu a busca: resolva a verificação na página abaixo e clique em pesquisar no site — o resultado é lido sozinho assim que aparecer.`
            : 'O tribunal está pedindo a verificação (CAPTCHA). Resolva-a na página abaixo — o Vestorin não responde por você. O resultado é lido sozinho assim que aparecer.',
        ),
        'aviso',
      ];
    case 'login':
      return [
        daAtualizacao(
          `${tribunal} pediu login. Entre com o seu acesso (o Vestorin não guarda a sua senha) e faça a pesquisa — o resultado é lido sozinho assim que aparecer.`,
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
      return [
        `✓ Tela do processo ${numero} aberta. Clique em “${rotuloDeCaptura(modo)}” para o Vestorin ler a situação e as movimentações.`,
        'pronto',
      ];
    case 'pronto_busca':
      return [
        `✓ ${plural(estado.quantos, 'número de processo', 'números de processos')} na tela. Clique em “${rotuloDeCaptura(modo)}” para escolher quais monitorar.`,
        'pronto',
      ];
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
