/** The system that runs, by the name that its users know. */
export const NOME_DO_SISTEMA =
  [
    ['Windows', 'Windows'],
    ['Mac OS', 'macOS'],
    ['Linux', 'Linux'],
  ].find(([marca = '']) => navigator.userAgent.includes(marca))?.[1] ?? 'sistema';
