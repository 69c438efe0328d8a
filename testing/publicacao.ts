import { createHash } from 'node:crypto';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';

/** Does nothing but leave its arguments beside it. */
const INSTALADOR = '#!/bin/sh\necho "$@" >"$0.iniciado"\n';

/** An update origin inside this computer: it publishes what it is given and notes what is asked of it. */
export async function criarPublicacao() {
  const pedidos: string[] = [];
  const respostas = new Map<string, { status: number; corpo: string | Buffer }>();
  const servidor = createServer(({ url = '' }, resposta) => {
    const nome = url.replace('/download/', '');
    pedidos.push(nome);
    const { status, corpo } = respostas.get(nome) ?? { status: 404, corpo: '' };
    resposta.writeHead(status, { location: '/download/outro.json' }).end(corpo);
  });
  // On a busy machine the deadline of an idle connection passes between two requests, and the second one would fail.
  servidor.keepAliveTimeout = 0;
  await new Promise<void>((pronto) => servidor.listen(0, '127.0.0.1', pronto));

  /** What stands where the version document is looked for. */
  const responder = (status: number, corpo = '') => respostas.set('versao.json', { status, corpo });
  return {
    origem: `http://127.0.0.1:${(servidor.address() as AddressInfo).port}`,
    pedidos,
    responder,
    /** Publishes a version and answers the name of its installer. */
    publicar(versao: string, mudancas: object = {}, instalador: string | Buffer = INSTALADOR): string {
      const arquivo = `Vestorin-Setup-${versao}.exe`;
      const sha256 = createHash('sha256').update(instalador).digest('hex').toUpperCase();
      respostas.set(arquivo, { status: 200, corpo: instalador });
      responder(200, JSON.stringify({ versao, arquivo, sha256, ...mudancas }));
      return arquivo;
    },
    fechar() {
      servidor.close();
      servidor.closeAllConnections();
    },
  };
}
