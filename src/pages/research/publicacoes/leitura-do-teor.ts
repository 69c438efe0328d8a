import type { AlertaDjen } from '../../../shared/consultation/monitoramento.js';
import { btn } from '../../base/elementos.js';
import { observarVistos } from '../../base/em-vista.js';
import { ocupar, tentar } from '../../base/mensagens.js';
import { avisarAcompanhamento } from '../monitorados/acompanhamento-mudou.js';
import { rotuloDaLeitura } from '../monitorados/alertas.js';
import { marcarLidos } from '../monitorados/novidades-vistas.js';

/**
 * Lets whoever has read a publication say so beside its text, where the office was told of it. A single one counts as read
 * once it stood still before him; of several, nobody has read what merely stood there. `textos` are found by the gazette's
 * own keys. Answers how to bring the marks up to date: a search tells its own news at its end, when their texts stand there.
 */
export function oferecerLeitura(textos: ReadonlyMap<string, HTMLElement>, so: boolean): () => Promise<void> {
  const marcas = new Map<string, (alerta: AlertaDjen) => unknown>();
  const observar = observarVistos<() => unknown>((vistos) => {
    for (const ler of vistos) ler();
  });

  function criarMarca(texto: HTMLElement, alerta: AlertaDjen) {
    let atual = alerta;
    const botao = btn('', () => ocupar(botao, marcar));
    function mostrar(novo: AlertaDjen): void {
      atual = novo;
      botao.textContent = rotuloDaLeitura(novo.lido);
    }
    async function marcar(): Promise<void> {
      await marcarLidos([atual], !atual.lido);
      mostrar({ ...atual, lido: !atual.lido });
      avisarAcompanhamento();
    }
    texto.querySelector('.botoes')!.append(botao);
    // Once put back, it waits for a press, however often its reader comes past it.
    if (so && !alerta.lido && !alerta.lidoEm) observar(texto, () => atual.lido || tentar(marcar));
    return mostrar;
  }

  return async () => {
    const alertas = await vestorin.alertasDosTeores([...textos.keys()]);
    for (const [chave, alerta] of Object.entries(alertas)) {
      const mostrar = marcas.get(chave) ?? criarMarca(textos.get(chave)!, alerta);
      marcas.set(chave, mostrar);
      mostrar(alerta);
    }
  };
}
