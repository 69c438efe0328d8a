// Members of an office with its lawsuits open, in a process of their own: each keeps his list and asks for what changed.
import { Agent, get } from 'node:http';

const [porta, ...tokens] = process.argv.slice(2);
const agent = new Agent({ keepAlive: true });
const pedir = (caminho, token) =>
  new Promise((cumprir, recusar) => {
    const headers = { authorization: `Bearer ${token}` };
    const pedido = get({ port: porta, path: `/v1/operacional/${caminho}`, headers, agent }, async (resposta) => {
      const partes = [];
      for await (const parte of resposta) partes.push(parte);
      cumprir(JSON.parse(Buffer.concat(partes)));
    });
    pedido.on('error', recusar);
  });

const marcas = new Map();
for (const token of tokens) marcas.set(token, (await pedir('processos', token)).marca);
process.on('message', async (titulo) => {
  await Promise.all(
    tokens.map(async (token) => {
      await pedir('atividade', token);
      const { marca, registros } = await pedir(`processos/desde/${marcas.get(token)}`, token);
      if (registros[0]?.titulo !== titulo) throw new Error('A mudança não chegou');
      marcas.set(token, marca);
    }),
  );
  process.send('todos');
});
process.send('prontos');
