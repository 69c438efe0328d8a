/** Answers how to watch parts of a page: `aoVer` is told of those that come into sight, however far down they lie. */
export function observarVistos<T>(aoVer: (vistos: readonly T[]) => unknown): (parte: Element, oQue: T) => void {
  const partes = new Map<Element, T>();
  const olho = new IntersectionObserver(
    (mudancas) => {
      const vistas = mudancas.filter(({ isIntersecting }) => isIntersecting).map(({ target }) => target);
      for (const parte of vistas) olho.unobserve(parte);
      if (vistas.length) aoVer(vistas.map((parte) => partes.get(parte)!));
    },
    { threshold: 0.5 },
  );
  return (parte, oQue) => {
    partes.set(parte, oQue);
    olho.observe(parte);
  };
}
