/** The few things of a page's document that the bar is made of, and that it moves out of its way. */
export interface No {
  className: string;
  textContent: string;
  disabled: boolean;
  title: string;
  readonly isConnected: boolean;
  readonly offsetHeight: number;
  readonly parentElement: No | null;
  readonly style: {
    setProperty(nome: string, valor: string, prioridade: string): void;
    getPropertyValue(nome: string): string;
    getPropertyPriority(nome: string): string;
  };
  append(...nos: (No | string)[]): void;
  setAttribute(nome: string, valor: string): void;
  addEventListener(evento: string, ouvinte: (evento: { isTrusted: boolean }) => void): void;
  attachShadow(opcoes: { mode: 'closed' }): No & { adoptedStyleSheets: object[] };
  getBoundingClientRect(): { readonly top: number; readonly bottom: number };
  matches(seletor: string): boolean;
  showPopover(): void;
}
declare const document: {
  readonly documentElement: No | null;
  readonly body: No | null;
  elementsFromPoint(x: number, y: number): Iterable<No>;
};
declare const getComputedStyle: (no: No) => { position: string; top: string; overflowY: string };
declare const innerWidth: number;
declare const innerHeight: number;
declare const scrollY: number;
declare const addEventListener: (evento: string, ouvinte: () => void, captura: boolean) => void;

/**
 * Keeps the space that the bar takes free of the court's page: everything of it stays within reach, what it fixes to
 * the top of its window too. Runs in the page, as text.
 */
export function criarEspaco(anfitriao: No): () => void {
  /** How the page had placed what was moved. */
  let voltar: (() => void)[] = [];
  let altura = 0;
  let marcado = false;
  function mudar({ style }: No, propriedades: Readonly<Record<string, string>>): void {
    for (const [nome, valor] of Object.entries(propriedades)) {
      const antes = [nome, style.getPropertyValue(nome), style.getPropertyPriority(nome)] as const;
      voltar.unshift(() => style.setProperty(...antes));
      style.setProperty(nome, valor, 'important');
    }
  }
  function desviar(no: No): void {
    const falta = altura - no.getBoundingClientRect().top;
    if (falta <= 0) return;
    mudar(no, { top: `${(Number.parseFloat(getComputedStyle(no).top) || 0) + falta}px` });
    if (no.getBoundingClientRect().bottom <= innerHeight) return;
    mudar(no, { 'max-height': `${innerHeight - altura}px`, 'overflow-y': 'auto' });
  }
  /** The page begins below the bar, and so does what it has fixed to the top of its window. */
  function abrirEspaco(): void {
    marcado = false;
    const raiz = document.documentElement;
    if (!raiz) return;
    if (altura !== anfitriao.offsetHeight) {
      for (const desfazer of voltar) desfazer();
      voltar = [];
      altura = anfitriao.offsetHeight;
      raiz.style.setProperty('margin-top', `${altura}px`, 'important');
    }
    // Where nothing scrolls, the lowest part would be out of reach.
    if ([raiz, document.body].some((no) => no && getComputedStyle(no).overflowY === 'hidden')) {
      raiz.style.setProperty('overflow-y', 'auto', 'important');
    }
    // A page that was scrolled passes below the bar; only what doesn't scroll has to give way.
    const soltos = scrollY > 0 ? /fixed|sticky/ : /fixed|sticky|absolute/;
    for (const x of [0.02, 0.25, 0.5, 0.75, 0.95]) {
      for (const y of [0.1, 0.5, 0.9]) {
        for (const coberto of document.elementsFromPoint(x * innerWidth, y * altura)) {
          const acima: No[] = [];
          for (let no: No | null = coberto; no && no !== anfitriao; no = no.parentElement) {
            if (soltos.test(getComputedStyle(no).position)) acima.unshift(no);
          }
          for (const no of acima) desviar(no);
        }
      }
    }
  }
  for (const evento of ['scroll', 'resize', 'click']) {
    const logo = () => {
      if (!marcado) setTimeout(abrirEspaco, 50);
      marcado = true;
    };
    addEventListener(evento, logo, true);
  }

  return abrirEspaco;
}

export type CriarEspaco = typeof criarEspaco;
