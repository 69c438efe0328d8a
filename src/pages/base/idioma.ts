import { el } from './elementos.js';

const DEBIAN = 'Instale o português do navegador (sudo apt install chromium-l10n) e abra o Vestorin de novo.';
const OUTROS = 'Ponha o português em primeiro lugar entre os idiomas do sistema e abra o Vestorin de novo.';

/**
 * Date fields follow the browser's language, whatever the page says. In American English, who types 05/02 for the fifth
 * of February gets the second of May.
 */
export function avisoDoIdioma(): HTMLElement | undefined {
  if (Intl.DateTimeFormat().formatToParts()[0]?.type !== 'month') return undefined;
  const cura = navigator.platform.startsWith('Linux') ? DEBIAN : OUTROS;
  return el(
    'p',
    `Atenção às datas: neste computador os campos pedem primeiro o mês, depois o dia. ${cura}`,
    'faixa mau',
  );
}
