import { btn } from '../../base/elementos.js';
import { observarVistos } from '../../base/em-vista.js';
import { ocupar, tentar } from '../../base/mensagens.js';
import { avisarAcompanhamento } from '../monitorados/acompanhamento-mudou.js';
import { rotuloDaLeitura } from '../monitorados/alertas.js';
import { marcarLidos } from '../monitorados/novidades-vistas.js';

/**
 * Lets whoever has read a publication say so beside its text, where the office was told of it. A single one counts as read
 * once it stood still before him; of several, nobody has read what merely stood there. `textos` are found by the gazette's
 * own keys.
 */
export async function oferecerLeitura(textos: ReadonlyMap<string, HTMLElement>, so: boolean): Promise<void> {
  const alertas = await vestorin.alertasDosTeores([...textos.keys()]);
  const observar = observarVistos<() => unknown>((vistos) => {
    for (const ler of vistos) ler();
  });
  for (const [chave, alerta] of Object.entries(alertas)) {
    let { lido } = alerta;
    const marcar = async () => {
      await marcarLidos([alerta], !lido);
      lido = !lido;
      botao.textContent = rotuloDaLeitura(lido);
      avisarAcompanhamento();
    };
    const botao = btn(rotuloDaLeitura(lido), () => ocupar(botao, marcar));
    const texto = textos.get(chave)!;
    texto.querySelector('.botoes')!.append(botao);
    if (so && !lido) observar(texto, () => lido || tentar(marcar));
  }
}
