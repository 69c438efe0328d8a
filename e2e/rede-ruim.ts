import { type AddressInfo, connect, createServer, type Socket } from 'node:net';

/** A network on the way to the server, whose connections can be cut. */
export async function redeRuim(porta: number) {
  const ligacoes = new Set<Socket>();
  let surda = false;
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
      ponta.pipe(outra);
    }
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
  return { porta: port, cair, semRede, semRespostas, fechar: () => rede.close() };
}
