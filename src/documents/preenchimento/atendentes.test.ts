/*
 * Runs the handlers for the office's own models against a file repository in a new folder, with
 * one queue standing in for both file dialogs. A sample is attached and filled for a lawsuit, then
 * asked for again under conditions that cancel or refuse it. The steps build on each other:
 * answers leave the queue as dialogs open, and the model is archived near the end.
 */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import type { ItemRepositorio } from '../../shared/store/arquivos.js';
import { modelosDoEscritorio, PASTA_REPOSITORIO, criar as repositorio } from '../../store/arquivos/repositorio.js';
import { atendentesDeModelosProprios } from './atendentes.js';
import { unzipDocx } from './pacote-docx.js';

const AMOSTRAS = join(import.meta.dirname, '../../../testing/amostras');

test("the office's own model is filled for a lawsuit and saved under a name of choice", async () => {
  const raiz = novaPasta();
  const pasta = join(raiz, 'dados');
  // Both dialogs take their answer from the front, so it must be pushed before the call that opens
  // one. An empty queue answers undefined, which counts as a cancelled dialog.
  const escolhas: (string | undefined)[] = [];
  const propostas: unknown[] = [];
  const dialogos = {
    abrir: async () => escolhas.shift(),
    salvar: async ({ nome }: { nome: string }) => {
      propostas.push(nome);
      return escolhas.shift();
    },
  };
  const acervo = repositorio({ pasta, dialogos, abrirCaminho: async () => '', validarVinculo: () => true });
  const anexar = async (arquivo: string, nomePersonalizado: string) => {
    escolhas.push(join(AMOSTRAS, arquivo));
    return (await acervo.anexar('modelo', 'escritorio', 'janela', { nomePersonalizado })) as ItemRepositorio;
  };
  const processo = { id: 'p1', cliente: 'Ana', clienteId: 'c1', numero: '1', juizo: '2ª Vara' };
  const ana = { id: 'c1', nome: 'Ana', documento: '52998224725', cidade: 'Niterói', representante: 'Joana' };
  const { modeloCampos, gerarModeloEscritorio } = atendentesDeModelosProprios({
    dialogos,
    modelos: modelosDoEscritorio(pasta),
    escritorio: {
      processos: () =>
        [
          processo,
          { ...processo, id: 'p2', clienteId: 'c2', cliente: 'Rui' },
          { ...processo, id: 'p3', clienteId: 'c4' },
        ] as never,
      // Two records share a name, and the wrong one comes first: a search by name alone would put
      // its number into the document and fail the check below.
      clientes: () =>
        [
          { ...ana, id: 'c3', documento: '11144477735' },
          ana,
          { ...ana, id: 'c4', nome: 'Espólio de Ana', representante: '' },
        ] as never,
      configuracao: () => ({ nome: 'Souza' }) as never,
      identidade: () => ({ nomeExibicao: '' }) as never,
    },
  });
  const pedido = { janela: 'janela' };

  const modelo = await anexar('modelo-escritorio.docx', 'Procuração.docx');
  expect(await modeloCampos(pedido, modelo.id)).toMatchObject({ desconhecidos: [] });
  const destino = join(raiz, 'preenchida.docx');
  escolhas.push(destino);
  const resposta = await gerarModeloEscritorio(pedido, modelo.id, 'p1');
  expect(unzipDocx(readFileSync(destino)).get('word/document.xml')!.toString()).toContain('529.982.247-25');
  const conferir = ['Se o cliente assina, é por Joana: confira no documento.'];
  expect(resposta).toMatchObject({ salvo: true, arquivo: 'preenchida.docx', conferir });
  expect(propostas).toEqual(['Procuração — Ana.docx']);
  expect(unzipDocx(readFileSync(destino)).get('word/header1.xml')!.toString()).toContain('>Souza<');

  expect(await gerarModeloEscritorio(pedido, modelo.id, 'p1')).toEqual({ cancelado: true });
  const original = join(pasta, PASTA_REPOSITORIO, `${modelo.id}.docx`);
  // Here the dialog answers with the model's own stored path. The comparison of bytes after it
  // shows that the refusal came before any write.
  escolhas.push(join(pasta, '..', 'dados', PASTA_REPOSITORIO, `${modelo.id}.docx`));
  const recusar = (id: unknown, processoId: unknown) => expect(gerarModeloEscritorio(pedido, id, processoId)).rejects;
  await recusar(modelo.id, 'p1').toThrow('Escolha outro nome: este arquivo é o próprio modelo');
  expect(readFileSync(original)).toEqual(readFileSync(join(AMOSTRAS, 'modelo-escritorio.docx')));

  // Nobody is asked for a name before the records are complete.
  await recusar(modelo.id, 'p2').toThrow('Falta no cadastro o que o modelo pede: cpf, cidade.');
  // Saved, cancelled and refused as the model itself make three proposals; a dialog opened for p2
  // would have made a fourth.
  expect(propostas).toHaveLength(3);
  escolhas.push(destino);
  // This client's document has eleven digits, so it is the estate's name that calls for the note.
  expect(await gerarModeloEscritorio(pedido, modelo.id, 'p3')).toMatchObject({
    conferir: ['Se o cliente assina, diga no documento quem assina por ele.'],
  });
  await recusar(modelo.id, 'p9').toThrow('Escolha o processo');
  await recusar('outro', 'p1').toThrow('Este arquivo não existe mais');
  // Archiving leaves the file on disk, so the refusal after it rests on the model's state.
  acervo.arquivar('modelo', 'escritorio', modelo.id);
  await recusar(modelo.id, 'p1').toThrow('Este modelo foi arquivado');
  expect(existsSync(original)).toBe(true);
});
