/*
 * Follows files through one office in a single long scenario: storing, listing, reading back, the
 * refusals and the audit trail. The steps build on each other, because the audit list near the end
 * is compared entry by entry. A further successful upload or record before it would change that
 * list, while the refused attempts must leave nothing in it.
 */
import { createHash } from 'node:crypto';
import { expect, test } from 'vitest';
import { escritorioNoServidor } from '../../../testing/escritorio-no-servidor.js';
import { MAIOR_ARQUIVO_DO_REGISTRO } from '../../shared/server/registros.js';
import { auditoria } from '../atividade/auditoria.js';
import { guardarArquivo, lerArquivo, listarArquivos } from './arquivos.js';
import { criarRegistro } from './registros.js';

test('a file comes back as it was sent, to whoever may read its record', () => {
  const { db, helena, ana, carla } = escritorioNoServidor();
  const novo = (titulo: string, visibilidade?: string) =>
    criarRegistro(db, helena.token, 'processos', { titulo, visibilidade }).id;
  const [comum, restrito] = [novo('Inventário'), novo('Sigiloso', 'restrito')];
  const bytes = Buffer.from('%PDF-1.7 petição');
  const guardar = (nome: string, conteudo: Buffer | string, id = comum, quem = helena) =>
    guardarArquivo(db, quem.token, 'processos', id, {
      nome,
      base64: typeof conteudo === 'string' ? conteudo : conteudo.toString('base64'),
    });
  // The name mixes both kinds of separator; only what follows the last of them may remain.
  const arquivo = guardar('C:\\Autos\\../petição.pdf', bytes);
  expect(arquivo).toMatchObject({ nome: 'petição.pdf', bytes: bytes.length });
  expect(listarArquivos(db, ana.token, 'processos', comum)).toEqual([arquivo]);
  // Asks for the same file whichever record is named, so that a file can be requested through a
  // record it doesn't belong to.
  const ler = (quem = ana, id = comum) => lerArquivo(db, quem.token, { tipo: 'processos', id, arquivoId: arquivo.id });
  expect(ler()).toEqual({
    nome: 'petição.pdf',
    base64: bytes.toString('base64'),
    sha256: createHash('sha256').update(bytes).digest('hex'),
  });

  // Helena may open the restricted record, but the file hangs on the other one. Ana already fails
  // at the record, before any file is looked up.
  expect(() => ler(helena, restrito)).toThrow('Este arquivo não existe mais');
  expect(() => ler(ana, restrito)).toThrow('Peça ao gerente do escritório o acesso a isto');
  expect(() => ler(carla)).toThrow('Isto não existe mais, ou você não tem acesso');
  expect(() => guardar('nota.txt', bytes, comum, ana)).toThrow('Seu perfil não permite alterar processos');
  expect(() => guardar('..', bytes)).toThrow('Nome de arquivo inválido');
  // Node's decoder skips characters that aren't base64, so only encoding the bytes again shows the
  // difference.
  expect(() => guardar('nota.txt', 'não é base64')).toThrow('Conteúdo do arquivo inválido');
  expect(() => guardar('vazio.txt', '')).toThrow('O arquivo está vazio ou passa de 5 MB');
  // The limit itself is still allowed; one byte more is not.
  expect(guardar('maior.pdf', Buffer.alloc(MAIOR_ARQUIVO_DO_REGISTRO)).bytes).toBe(MAIOR_ARQUIVO_DO_REGISTRO);
  expect(() => guardar('maior.pdf', Buffer.alloc(MAIOR_ARQUIVO_DO_REGISTRO + 1))).toThrow(
    'O arquivo está vazio ou passa de 5 MB',
  );

  const { eventos } = auditoria(db, helena.token);
  // Newest first: the two uploads that succeeded, then the two records created at the start.
  expect(eventos.map(({ acao }) => acao)).toEqual([
    'processos-arquivo-incluido',
    'processos-arquivo-incluido',
    'processos-criado',
    'processos-criado',
  ]);
  expect(eventos[0]).toMatchObject({ autorEmail: helena.email });
  expect(auditoria(db, carla.token).eventos).toEqual([]);
  expect(() => auditoria(db, ana.token)).toThrow('Só o gerente');

  // The invisible character turns the reading direction, so the name would be displayed as if it
  // ended in pdf although it ends in exe.
  expect(guardar('contrato\u202efdp.exe', bytes).nome).toBe('contratofdp.exe');
});
