/*
 * Times one search for a lawsuit across simulated sources against a single request to the slowest
 * of them. The network replies, the lawyers' accesses and the robot each wait a set time and then
 * answer at once, so the figure shows how well pesquisar overlaps them. Each search asks for a new
 * number through the shared counter ordem, which the simulated replies read too. The limit of 1.2
 * leaves room for about 360 ms when the slowest takes 300.
 */
import { rmSync } from 'node:fs';
import { setTimeout as esperar } from 'node:timers/promises';
import { criar as criarDatajud } from '../../src/research/fontes/datajud/datajud.js';
import { criar as criarMni } from '../../src/research/fontes/mni/mni.js';
import { pesquisar } from '../../src/research/pesquisa/pesquisar.js';
import { digitosVerificadores } from '../../src/shared/cnj.js';
import { criarFontes } from '../../testing/fontes.js';
import { SEM_LIMITE } from '../../testing/gazeta.js';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { comparar, type Medida } from './medida.js';

/**
 * Also the delay of an address that matches no name in DEMORAS, which is how the reference request
 * gets the slowest time.
 */
const MAIS_LENTA = 300;
const LEITURA = '<Envelope><sucesso>true</sucesso><processo><movimento dataHora="20260102"/></processo></Envelope>';

/** Of the state military court that answers programs, so that every kind of source takes part. */
function numero(ordem: number): string {
  // Order 1 becomes 0000001; the check digits are worked out from both parts and go between them.
  const [sequencial, resto] = [String(ordem).padStart(7, '0'), '20269210001'];
  return sequencial + digitosVerificadores(sequencial, resto) + resto;
}

/** How long each source of the network takes. */
const DEMORAS = { datajud: MAIS_LENTA, comunicaapi: 250, tjmrs: 50 };

/** One lawsuit looked up in ten sources: three of the network, six lawyers' accesses and the court's page. */
export async function medidas(): Promise<Medida[]> {
  let ordem = 0;
  const pasta = novaPasta();
  const fontes = await criarFontes();
  fontes.responder = async ({ endereco }) => {
    // Finds the delay by looking for a source's name inside the address. With no match the empty
    // list leaves demora undefined, and the default takes over.
    const [, demora = MAIS_LENTA] = Object.entries(DEMORAS).find(([nome]) => endereco.includes(nome)) ?? [];
    await esperar(demora);
    // Built from the counter after the wait, so the reply carries the number of the search under
    // way.
    const processo = { id: endereco, numeroProcesso: numero(ordem) };
    // One reply serves differently shaped readers: some fields hold a plain list of items, others
    // nested hits.
    const json = { count: 1, items: [processo], hits: { hits: [{ _source: processo }] } };
    return { json, cabecalhos: SEM_LIMITE };
  };
  const datajud = criarDatajud({
    pasta,
    configuracao: { datajud: { desativado: false, autorizado: true, producao: false, chave: 'a'.repeat(60) } },
  });
  const mni = criarMni({
    pasta,
    conhecido: () => ({ classe: '', movimentos: new Map() }),
    protecao: { disponivel: () => true, cifrar: Buffer.from, decifrar: String },
    // The delay travels in the query of the address: ?80 loses its question mark and becomes a
    // wait of 80 ms.
    transporte: async (endereco) => {
      await esperar(Number(new URL(endereco).search.slice(1)));
      return { status: 200, texto: LEITURA };
    },
  });
  // Asked one after another, these six would take 830 ms, well beyond the limit; they must overlap
  // to pass.
  for (const demora of [80, 100, 120, 150, 180, 200]) {
    const endereco = `https://mni.tjmrs.jus.br/?${demora}`;
    mni.salvar({ alias: 'tjmrs', endereco, usuario: '52998224725', senha: 'segredo' });
  }

  const tempos = await comparar(
    async () => {
      // Raises the counter before use, so the untimed first run and the nine timed ones ask for
      // ten different numbers and no earlier answer fits.
      const { fontes: linhas } = await pesquisar(
        { valor: numero(++ordem) },
        {
          labHabilitado: datajud.habilitado,
          consultaDatajud: datajud.buscarProfundo,
          consultaMNI: mni.consultarPorCNJ,
          temAcessoMNI: mni.temAcesso,
          consultaRobo: () => esperar(220, { itens: [] }),
        },
      );
      const respondidas = linhas.filter(({ estado }) => estado === 'consultada');
      // A source that failed at once would make the search look fast, so the run stops unless
      // exactly five lines were consulted.
      if (respondidas.length !== 5) throw new Error(`Nem todas as fontes responderam: ${JSON.stringify(linhas)}`);
    },
    () => fetch('https://lenta.example/').then((resposta) => resposta.text()),
    9,
  );
  fontes.fechar();
  rmSync(pasta, { recursive: true, force: true });
  return [{ nome: 'pesquisa em dez fontes / a mais lenta delas', ...tempos, limite: 1.2 }];
}
