import type { Tom } from '../textos-barra.js';

/** What the bar shows. Of all this only the first four change while its window stands. */
export interface ConteudoDaBarra {
  texto: string;
  tom: Tom;
  /** A screen is being read: there is nothing to capture until that ends. */
  lendo: boolean;
  captura: string;
  /** What is searched for, to copy it. */
  procurado: { nome: string; valor: string } | null;
  rotulo: string;
  portal: boolean;
  /** The court's other query systems. */
  alternativas: readonly string[];
}

/** What the lawyer asked of the window. */
export type AcaoDaBarra = 'capturar' | 'cancelar' | 'copiar' | 'voltar' | 'recarregar' | 'portal' | `alt:${number}`;

/** The few things of a page's document that the bar is made of. */
interface No {
  className: string;
  textContent: string;
  disabled: boolean;
  title: string;
  readonly isConnected: boolean;
  readonly offsetHeight: number;
  readonly style: { setProperty(nome: string, valor: string, prioridade: string): void };
  append(...nos: (No | string)[]): void;
  setAttribute(nome: string, valor: string): void;
  addEventListener(evento: string, ouvinte: (evento: { isTrusted: boolean }) => void): void;
  attachShadow(opcoes: { mode: 'closed' }): No & { adoptedStyleSheets: object[] };
  matches(seletor: string): boolean;
  showPopover(): void;
}
declare const document: { readonly documentElement: No | null; createElement(nome: string): No };
declare const CSSStyleSheet: new () => { replaceSync(estilo: string): void };

interface Barra {
  atualizar(conteudo: ConteudoDaBarra): void;
  /** Ends the wait of whoever drew the bar last. */
  responder(acao?: AcaoDaBarra): void;
}

const ESTILO = `
  :host { all: initial; }
  .barra { box-sizing: border-box; display: flex; gap: 16px; align-items: center; min-height: 100px; padding: 10px 16px;
    background: #142440; color: #e8edf5; border-bottom: 4px solid #142440; font: 14px/1.4 Inter, system-ui, sans-serif; }
  .centro { flex: 1; min-width: 0; display: grid; gap: 6px; }
  .colunas, .lado { display: grid; gap: 6px; }
  .lado { justify-items: stretch; }
  strong { font-weight: 600; }
  .informacoes { display: flex; flex-wrap: wrap; gap: 4px 10px; align-items: center; color: #b9c6db; font-size: 13px; }
  button { font: inherit; font-size: 13px; color: #fff; background: #24385c; border: 1px solid #7d8fae; border-radius: 6px;
    padding: 5px 12px; cursor: pointer; white-space: nowrap; }
  button:hover { background: #30497a; }
  button:focus-visible { outline: 3px solid #8fb7ff; outline-offset: 1px; }
  button:disabled { opacity: .7; cursor: default; }
  .informacoes button { padding: 1px 8px; }
  .capturar { background: #2f6fde; border-color: #8fb7ff; font-weight: 600; }
  .capturar:hover { background: #3c7cf0; }
  .pronto { border-bottom-color: #2a7a4b; } .pronto .estado { color: #8fe0ad; }
  .pronto .capturar { box-shadow: 0 0 0 3px #2a7a4b; }
  .aviso { border-bottom-color: #d7a12b; } .aviso .estado { color: #ffd77a; }
  .erro { border-bottom-color: #c0392b; } .erro .estado { color: #ffb3aa; }
`;

/**
 * Draws the bar above a court's page, or brings it up to date, and answers what the lawyer chooses in it; nothing when
 * it is drawn anew before. It runs in the page as text, in a world of its own, inside a closed shadow: the page can
 * cover or remove it, but neither read it nor press its buttons.
 */
function desenharBarra(conteudo: ConteudoDaBarra, estilo: string): Promise<AcaoDaBarra | undefined> {
  const mundo = globalThis as { barraDoVestorin?: Barra };
  if (!document.documentElement) return Promise.resolve(undefined);

  function criar(): Barra {
    const el = (nome: string, classe: string, ...conteudos: (No | string)[]) => {
      const no = document.createElement(nome);
      no.className = classe;
      no.append(...conteudos);
      return no;
    };
    const botao = (texto: string, acao: AcaoDaBarra, classe = '', dica = '') => {
      const no = el('button', classe, texto);
      no.title = dica;
      no.addEventListener('click', ({ isTrusted }) => {
        if (isTrusted) barra.responder(acao);
      });
      return no;
    };
    const { procurado, rotulo, portal, alternativas } = conteudo;
    const copiar = botao('Copiar', 'copiar');
    copiar.addEventListener('click', () => {
      copiar.textContent = 'Copiado ✓';
      setTimeout(() => {
        copiar.textContent = 'Copiar';
      }, 1500);
    });
    const informacoes = el(
      'div',
      'informacoes',
      ...(procurado
        ? [el('span', '', `Pesquisar por ${procurado.nome}: `, el('strong', '', procurado.valor)), copiar]
        : []),
      ...(rotulo ? [`· ${rotulo}`] : []),
      ...(portal ? [botao('Portal do tribunal', 'portal')] : []),
      ...alternativas.map((nome, indice) => botao(`Abrir: ${nome}`, `alt:${indice}`)),
    );
    const estado = el('span', 'estado');
    estado.setAttribute('role', 'status');
    const capturar = botao('', 'capturar', 'capturar');
    const quadro = el(
      'div',
      '',
      el(
        'div',
        'colunas',
        botao('← Voltar', 'voltar', '', 'Voltar à tela anterior'),
        botao('↻ Recarregar', 'recarregar', '', 'Recarregar a página'),
      ),
      el('div', 'centro', el('div', '', el('strong', '', 'Consulta no tribunal: '), estado), informacoes),
      el('div', 'lado', capturar, botao('Cancelar', 'cancelar')),
    );
    const anfitriao = document.createElement('div');
    const sombra = anfitriao.attachShadow({ mode: 'closed' });
    const folha = new CSSStyleSheet();
    folha.replaceSync(estilo);
    sombra.adoptedStyleSheets = [folha];
    sombra.append(quadro);
    // Above whatever the page puts over itself.
    anfitriao.setAttribute('popover', 'manual');
    const LUGAR = {
      position: 'fixed',
      inset: '0 0 auto 0',
      width: '100%',
      margin: '0',
      padding: '0',
      border: '0',
      display: 'block',
    };
    for (const [nome, valor] of Object.entries(LUGAR)) anfitriao.style.setProperty(nome, valor, 'important');

    const barra: Barra = {
      responder: () => undefined,
      atualizar({ texto, tom, lendo, captura }) {
        quadro.className = `barra ${tom}`;
        if (estado.textContent !== texto) estado.textContent = texto;
        capturar.textContent = lendo ? 'Lendo a tela…' : captura;
        capturar.disabled = lendo;
        if (!anfitriao.isConnected) document.documentElement?.append(anfitriao);
        if (!anfitriao.matches(':popover-open')) anfitriao.showPopover();
        document.documentElement?.style.setProperty('margin-top', `${anfitriao.offsetHeight}px`, 'important');
      },
    };
    return barra;
  }

  mundo.barraDoVestorin?.responder();
  mundo.barraDoVestorin ??= criar();
  const barra = mundo.barraDoVestorin;
  barra.atualizar(conteudo);
  return new Promise((cumprir) => {
    barra.responder = cumprir;
  });
}

export const scriptDaBarra = (conteudo: ConteudoDaBarra): string =>
  `(${desenharBarra})(${JSON.stringify(conteudo)}, ${JSON.stringify(ESTILO)})`;
