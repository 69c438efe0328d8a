import type { Tom } from '../textos-barra.js';
import { type CriarEspaco, criarEspaco, type No } from './espaco-da-barra.js';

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

declare const document: { readonly documentElement: No | null; createElement(nome: string): No };
declare const CSSStyleSheet: new () => { replaceSync(estilo: string): void };

interface Barra {
  atualizar(conteudo: ConteudoDaBarra): void;
  /** Ends the wait of whoever drew the bar last. */
  responder(acao?: AcaoDaBarra): void;
}

const ESTILO = `
  :host { all: initial; }
  .barra { box-sizing: border-box; display: flex; flex-wrap: wrap; gap: 5px 8px; align-items: center; padding: 6px 12px;
    background: #142440; color: #b9c6db; border-bottom: 4px solid #142440; font: 13px/1.35 Inter, system-ui, sans-serif; }
  .mensagem { flex: 1 1 100%; font-size: 14px; color: #e8edf5; }
  .acoes { display: flex; flex-wrap: wrap; gap: 5px 8px; margin-left: auto; }
  @media (max-width: 1100px) { .rotulo { display: none; } }
  strong { font-weight: 600; }
  button { font: inherit; color: #fff; background: #24385c; border: 1px solid #7d8fae; border-radius: 6px;
    padding: 2px 9px; cursor: pointer; white-space: nowrap; }
  button:hover { background: #30497a; }
  button:focus-visible { outline: 3px solid #8fb7ff; outline-offset: 1px; }
  button:disabled { opacity: .7; cursor: default; }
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
function desenharBarra(
  conteudo: ConteudoDaBarra,
  estilo: string,
  criarEspaco: CriarEspaco,
): Promise<AcaoDaBarra | undefined> {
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
    const informacoes = [
      ...(procurado
        ? [el('span', '', `Pesquisar por ${procurado.nome}: `, el('strong', '', procurado.valor)), copiar]
        : []),
      ...(rotulo ? [el('span', 'rotulo', `· ${rotulo}`)] : []),
      ...(portal ? [botao('Portal do tribunal', 'portal')] : []),
      ...alternativas.map((nome, indice) => botao(`Abrir: ${nome}`, `alt:${indice}`)),
    ];
    const estado = el('span', 'estado');
    estado.setAttribute('role', 'status');
    const capturar = botao('', 'capturar', 'capturar');
    const quadro = el(
      'div',
      '',
      el('div', 'mensagem', el('strong', '', 'Consulta no tribunal: '), estado),
      ...informacoes,
      el(
        'div',
        'acoes',
        botao('← Voltar', 'voltar', '', 'Voltar à tela anterior'),
        botao('↻ Recarregar', 'recarregar', '', 'Recarregar a página'),
        botao('Cancelar', 'cancelar'),
        capturar,
      ),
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

    const abrirEspaco = criarEspaco(anfitriao);

    const barra: Barra = {
      responder: () => undefined,
      atualizar({ texto, tom, lendo, captura }) {
        quadro.className = `barra ${tom}`;
        if (estado.textContent !== texto) estado.textContent = texto;
        capturar.textContent = lendo ? 'Lendo a tela…' : captura;
        capturar.disabled = lendo;
        if (!anfitriao.isConnected) document.documentElement?.append(anfitriao);
        if (!anfitriao.matches(':popover-open')) anfitriao.showPopover();
        abrirEspaco();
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
  `(${desenharBarra})(${JSON.stringify(conteudo)}, ${JSON.stringify(ESTILO)}, ${criarEspaco})`;
