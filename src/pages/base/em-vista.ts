/** Whoever only scrolls past a text hasn't read it. */
const PARADA_MS = 1000;

/** Answers how to watch parts of a page: `aoVer` is told of those that stay in sight, however far down they lie. */
export function observarVistos<T>(aoVer: (vistos: readonly T[]) => unknown): (parte: Element, oQue: T) => void {
  const partes = new Map<Element, T>();
  /** How each of them came into sight last, or left it. */
  const ultimas = new Map<Element, IntersectionObserverEntry>();
  const olho = new IntersectionObserver(
    (mudancas) => {
      for (const mudanca of mudancas) ultimas.set(mudanca.target, mudanca);
      const chegaram = mudancas.filter(({ isIntersecting }) => isIntersecting);
      if (chegaram.length) setTimeout(contar, PARADA_MS, chegaram);
    },
    { threshold: 0.5 },
  );
  function contar(chegaram: readonly IntersectionObserverEntry[]): void {
    // A window that another one covers counts as visible, but nobody reads there.
    if (!document.hasFocus()) {
      setTimeout(contar, PARADA_MS, chegaram);
      return;
    }
    const vistas = chegaram.filter((mudanca) => ultimas.get(mudanca.target) === mudanca).map(({ target }) => target);
    for (const parte of vistas) olho.unobserve(parte);
    if (vistas.length) aoVer(vistas.map((parte) => partes.get(parte)!));
  }
  return (parte, oQue) => {
    partes.set(parte, oQue);
    olho.observe(parte);
  };
}
