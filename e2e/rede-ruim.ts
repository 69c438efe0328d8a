import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import { Transform } from 'node:stream';

/** A network on the way to the server, whose connections can be cut, and whose answers can take their time. */
export async function redeRuim(porta: number) {
  let atraso = 0;
  const ligacoes = new Set<Socket>();
  let surda = false;
  let retencao: Promise<unknown> | undefined;
  const rede = createServer((daqui) => {
    const dali = connect(porta, '127.0.0.1');
    dali.on('data', () => surda && daqui.destroy());
    for (const [ponta, outra] of [
      [daqui, dali],
      [dali, daqui],
    ] as const) {
      ligacoes.add(ponta);
      ponta.on('error', () => undefined);
      ponta.on('close', () => ligacoes.delete(ponta) && outra.destroy());
    }
    let lendo = false;
    daqui.on('data', (pedido) => {
      lendo = pedido.toString('latin1', 0, 4) === 'GET ';
    });
    const espera = new Transform({
      async transform(dados, _, seguir) {
        if (lendo) await retencao;
        setTimeout(seguir, atraso, null, dados);
      },
    });
    daqui.pipe(dali);
    dali.pipe(espera).pipe(daqui);
  });
  const abrir = (porta: number) => new Promise<void>((pronta) => rede.listen(porta, '127.0.0.1', pronta));
  await abrir(0);
  const { port } = rede.address() as AddressInfo;
  const cair = () => {
    for (const ligacao of ligacoes) ligacao.destroy();
  };
  /** Nothing gets through meanwhile. */
  async function semRede(entretanto: () => Promise<unknown>): Promise<void> {
    rede.close();
    cair();
    await entretanto();
    await abrir(port);
  }
  /** Meanwhile what is asked for arrives, and no answer comes back. */
  async function semRespostas(entretanto: () => Promise<unknown>): Promise<void> {
    surda = true;
    await entretanto();
    surda = false;
  }
  /** What is read meanwhile arrives after it; what is written is answered at once. */
  function semLeituras(entretanto: () => Promise<void>): Promise<void> {
    const fim = entretanto();
    retencao = Promise.allSettled([fim]);
    return fim;
  }
  const atrasar = (ms: number) => {
    atraso = ms;
  };
  return { porta: port, atrasar, cair, semRede, semRespostas, semLeituras, fechar: () => rede.close() };
}
