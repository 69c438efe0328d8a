/*
 * Plays the shared quarter scenario against an office database and compares the news that was
 * stored with the news that was due. The scenario drives everything through the callbacks below,
 * which register, import, change and sweep at the times it gives.
 */
import { expect, test } from 'vitest';
import { escritorioNoServidor } from '../../../testing/escritorio-no-servidor.js';
import { viverTrimestre } from '../../../testing/trimestre-no-servidor.js';
import { importarLegado } from '../registros/legado.js';
import { atualizarRegistro, criarRegistro } from '../registros/registros.js';
import { criar } from './monitoramento-006.js';

test('a quarter on the server tells each publication and each act once', async () => {
  const { db, helena, escritorioId } = escritorioNoServidor();
  // Records are stamped by hand, since the scenario sets when each lawsuit was entered.
  const carimbar = db.prepare('UPDATE registros SET criado_em = ? WHERE id = ?');
  const { contadas, devidas } = await viverTrimestre(
    {
      registrar(titulo, numeroCNJ, criadoEm) {
        const { id } = criarRegistro(db, helena.token, 'processos', { titulo, dados: { numeroCNJ } });
        carimbar.run(criadoEm, id);
        return (mudanca) => atualizarRegistro(db, helena.token, 'processos', id, mudanca);
      },
      copiar(numeroCNJ, criadoEm) {
        const processo = { id: 'p4', numeroInterno: '000004', cliente: 'Ana Souza', numeroCNJ };
        importarLegado(db, helena.token, { clientes: [], processos: [processo] });
        // The imported row is found by its origem, which works while there is just one.
        carimbar.run(criadoEm, db.prepare('SELECT id FROM registros WHERE origem IS NOT NULL').pluck().get());
      },
      mudarEscritorio: (status) =>
        db.prepare('UPDATE escritorios SET status = ? WHERE id = ?').run(status, escritorioId),
      async conferir(consultas, agora) {
        const ajustes = { ativo: true, tribunalAtivo: true, resumosAtivos: false };
        const relogio = () => new Date(agora).toISOString();
        const meios = { datajudHabilitado: () => true, temRobo: () => true };
        // Each check builds a new monitor, so nothing it held in memory carries over.
        const monitor = criar({ db, ajustes, consultas, agora: relogio, ...meios });
        // The second sweep runs at the same time as the first: news stored twice would show up in
        // contadas.
        for (let vez = 0; vez < 2; vez++) await monitor.varrer();
      },
      contadas: () =>
        db
          .prepare<[], { fonte: string; numero: string; titulo: string; data: string }>(
            'SELECT fonte, numero, titulo, data_evento AS data FROM monitor006_eventos WHERE notificavel',
          )
          .all(),
    },
    true,
  );
  expect(contadas).toEqual(devidas);
});
