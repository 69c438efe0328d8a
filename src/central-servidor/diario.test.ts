/*
 * Guards the answers that are given from memory under a mark: they have to equal what the same
 * handlers make anew. The first test sends one write after another to a running server and, after
 * each, compares such answers for three readers. The second looks at a change that its transaction
 * takes back. Steps build on each other, as ids from earlier answers go into later requests.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { escritorioNoServidor, novaPessoa, novoEscritorio, registros } from '../../testing/escritorio-no-servidor.js';
import { novaPasta } from '../../testing/pasta-de-testes.js';
import { criarPedidor } from '../../testing/pedir.js';
import { PERMISSOES_COLABORADOR } from '../shared/server/permissoes.js';
import type { Central } from './central.js';
import { atualizarRegistro, criarRegistro } from './registros/registros.js';
import { criarServidorCentral, ROTAS } from './servidor.js';
import { transacao } from './transacao.js';

/**
 * Each route with a mark is taken once for `prazos` and once for `agenda`; one without `{tipo}` in
 * its path is simply asked twice. Those that need the id of a record are left out.
 */
const comMarca = ROTAS.filter(({ linha, marca }) => marca && !linha.includes('{registro}')).flatMap((rota) =>
  ['prazos', 'agenda'].map((tipo) => ({ ...rota, pedido: rota.linha.replace('{tipo}', tipo), tipo })),
);

test('whatever is answered by its mark is what would be made anew, after anything that happens', async () => {
  const servidor = criarServidorCentral({ arquivo: join(novaPasta(), 'central.db') });
  const { db, monitor } = servidor;
  const escritorio = novoEscritorio(db, 'Prado & Lemos');
  const helena = novaPessoa(db, escritorio, 'Helena Prado', [], 'gerente');
  const [ana, rui] = ['Ana Lemos', 'Rui Dias'].map((nome) => novaPessoa(db, escritorio, nome, PERMISSOES_COLABORADOR));
  const pedir = criarPedidor(await servidor.iniciar());
  const fazer = async (linha: string, corpo: object) => {
    const { status, corpo: resposta } = await pedir(linha, corpo, helena);
    // The request stands beside its status so that a failure shows which one it was.
    expect([linha, status]).toEqual([linha, expect.toBeOneOf([200, 201])]);
    // A mark is made for one kind of reader, so the manager alone would prove nothing for the two
    // collaborators. Asking after every write also fills the memory, and the next round would show
    // whatever was wrongly kept.
    for (const quem of [helena, ana!, rui!]) {
      for (const { pedido, tipo, atender } of comMarca) {
        // Within a transaction nothing counts that was reckoned before.
        const nova = transacao(db, () =>
          atender({ db, monitor } as Central, { em: { tipo }, token: quem.token, corpo: {} } as never),
        );
        expect((await pedir(pedido, {}, quem)).corpo, `${pedido} depois de ${linha}`).toEqual(nova);
      }
    }
    return resposta;
  };

  const { registro } = await fazer('POST processos', { titulo: 'Despejo' });
  const processo = `processos/${registro.id}`;
  const doProcesso = { processoId: registro.id, titulo: 'Acordo', descricao: 'Alvará' };
  const dinheiro = { ...doProcesso, natureza: 'honorario_exito', valorCentavos: 777 };
  const { lancamento } = await fazer('POST financeiro/lancamentos', dinheiro);
  await fazer(`POST financeiro/lancamentos/${lancamento.id}/liquidar`, {});
  const termos = { ...doProcesso, valorAcordoCentavos: 10_000, percentualBp: 3_000 };
  const acordo = `financeiro/acordos/${(await fazer('POST financeiro/acordos', termos)).acordo.id}`;
  // Of 5,000 received at 3,000 basis points, 1,500 belong to the office. The payment of 10 to a
  // partner comes out of that, so the receipt has to come first.
  await fazer(`POST ${acordo}/lancamentos`, { tipo: 'recebimento', valorCentavos: 5_000, descricao: 'Alvará' });
  await fazer(`POST ${acordo}/repasses`, { beneficiario: 'parceiro', nome: 'Rui', valorCentavos: 10 });
  await fazer(`POST ${processo}/providencias`, { titulo: 'Ouvir a avó' });
  const { registro: prazo } = await fazer('POST modulos/prazos', { titulo: 'Réplica' });
  await fazer(`POST modulos/prazos/${prazo.id}`, { situacao: 'concluído' });
  await fazer(`POST ${processo}`, { dados: { numeroCNJ: '0000001-45.2024.8.26.0100' } });
  monitor.sincronizar();
  const alvo = db
    .prepare<[], Parameters<typeof monitor.baseline>[0]>("SELECT * FROM monitor006_alvos WHERE fonte = 'djen'")
    .get()!;
  // These go straight to the monitor and not through `fazer`: what they change is compared after
  // the next request.
  for (const entradas of [[], [{ titulo: 'Sentença' }]]) monitor.baseline(alvo, entradas);
  await fazer(`POST ${processo}`, { titulo: 'Despejo e cobrança' });
  // Of one day, and found at once: they keep their order while one after another is read.
  const novas = ['Sentença', 'Apelação', 'Citação', 'Despacho', 'Intimação', 'Perícia', 'Penhora'];
  monitor.baseline(
    alvo,
    novas.map((titulo) => ({ titulo })),
  );
  // A reading is counted under `lidas.` and the account, apart from the alerts themselves.
  await fazer(`POST monitoramento/${monitor.painel(helena.token).eventos[0]!.id}/lido`, {});
  await fazer(`POST ${processo}`, { visibilidade: 'restrito' });
  const acesso = { tipo: 'processos', registroId: registro.id, usuarioId: ana!.id, editar: false };
  // Given and then taken back: for a permission that allowed reading, the trigger names that one
  // account as who could read until then.
  await fazer('POST permissoes-registro', { ...acesso, ler: true });
  await fazer('POST permissoes-registro', { ...acesso, ler: false });
  await servidor.parar();
});

test('a change that was taken back is in no list', () => {
  const { db, helena } = escritorioNoServidor();
  const { id } = criarRegistro(db, helena.token, 'processos', { titulo: 'Despejo' });
  const titulo = () => registros(db, helena.token, 'processos')[0]?.titulo;
  const mudar = () => {
    atualizarRegistro(db, helena.token, 'processos', id, { titulo: 'Cobrança' });
    // The title travels out as the message of the error, which shows that within the transaction
    // the new one was already read. Had that reading been kept in memory, the last line would
    // still find it after the rollback.
    throw new Error(titulo());
  };
  expect(() => transacao(db, mudar)).toThrow('Cobrança');
  expect(titulo()).toBe('Despejo');
});
