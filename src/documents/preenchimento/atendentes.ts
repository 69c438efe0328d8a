/*
 * Answers two requests about the office's own Word models: which fields a model has, and a copy of
 * it filled for one lawsuit. To fill one, the records of the lawsuit are gathered and turned into
 * values, the document is built in memory, and only then is a destination asked for and written.
 * The handlers keep no state between requests; problems are thrown as messages for the user, while
 * a cancelled dialog is an ordinary answer.
 */
import { readFileSync } from 'node:fs';
import { basename, resolve } from 'node:path';
import { gravarArquivo } from '../../disk/arquivo.js';
import type { IdentidadeDocumentos } from '../../shared/documents/identidade.js';
import type { pedidosDeModelosProprios } from '../../shared/documents/modelos-proprios.js';
import { documentoLimpo, semUf } from '../../shared/identificadores.js';
import type { Atendentes } from '../../shared/pedidos.js';
import type { Dialogos } from '../../shared/sistema.js';
import type { ItemRepositorio } from '../../shared/store/arquivos.js';
import { acharCliente, assinaPorOutro, type Cliente } from '../../shared/store/clientes.js';
import type { ConfiguracaoEscritorio } from '../../shared/store/escritorio.js';
import type { Processo } from '../../shared/store/processos.js';
import { eEspolio } from '../modelos/qualificacao.js';
import { analisar, gerar } from './modelos-docx.js';
import { explicarFaltas, type Fontes, valoresDe } from './valores.js';

interface Opcoes {
  dialogos: Dialogos;
  /** The office's own models in its file repository. */
  modelos: {
    localizar(id: unknown): ItemRepositorio;
    /** Fails with `ausente` when the stored file is gone. */
    caminhoDe(modelo: ItemRepositorio, ausente: string): string;
  };
  /**
   * Functions rather than values, so that each request reads the records as they are at that
   * moment.
   */
  escritorio: {
    processos(): readonly Processo[];
    clientes(): readonly Cliente[];
    configuracao(): ConfiguracaoEscritorio;
    identidade(): IdentidadeDocumentos;
  };
}

/** Neither a company nor an estate has a hand of its own, and its record may not say whose it is. */
function quemAssina({ nome, documento, representante }: Partial<Cliente> = {}): string[] {
  // What the representative's field yields comes first. The general note is left for a document of
  // 14 characters, as a company's CNPJ has, or for an estate, known by its name; an 11-digit CPF
  // alone calls for none.
  const outro = assinaPorOutro(representante);
  const precisa = documentoLimpo(documento).length === 14 || eEspolio({ cliente: nome });
  return outro.length || !precisa ? outro : ['Se o cliente assina, diga no documento quem assina por ele.'];
}

export function atendentesDeModelosProprios({
  dialogos,
  modelos,
  escritorio,
}: Opcoes): Atendentes<typeof pedidosDeModelosProprios> {
  function fontesDoProcesso(id: unknown): Fontes {
    const processo = escritorio.processos().find((outro) => outro.id === id);
    if (!processo) throw new Error('Escolha o processo');
    return {
      processo,
      cliente: acharCliente(escritorio.clientes(), processo),
      identidade: escritorio.identidade(),
      configuracao: escritorio.configuracao(),
      agora: new Date(),
    };
  }

  return {
    modeloCampos(_pedido, modeloId) {
      const modelo = modelos.localizar(modeloId);
      // Looking at a model of another type is no error here: the answer has no fields and a
      // notice, whereas filling one throws.
      if (modelo.tipo !== '.docx') {
        return { campos: [], desconhecidos: [], aviso: 'Só modelos do Word (.docx) são preenchidos' };
      }
      return analisar(readFileSync(modelos.caminhoDe(modelo, 'O arquivo do modelo não está mais neste computador')));
    },

    async gerarModeloEscritorio({ janela }, modeloId, processoId) {
      // The lawsuit is looked up before the model, so when both ids are unknown the message is
      // about the lawsuit.
      const fontes = fontesDoProcesso(processoId);
      const modelo = modelos.localizar(modeloId);
      if (!modelo.ativo) throw new Error('Este modelo foi arquivado');
      if (modelo.tipo !== '.docx') {
        throw new Error('Só modelos do Word (.docx) são preenchidos');
      }
      const original = modelos.caminhoDe(modelo, 'O arquivo do modelo não está mais neste computador');
      // Filled before the dialog opens: a gap in the records is told before a name is chosen.
      const valores = valoresDe(fontes);
      const { docx, campos, aMao } = gerar(readFileSync(original), valores, (faltas) => explicarFaltas(faltas, fontes));
      // The proposed name drops the model's extension before adding the client, so
      // "Procuração.docx" doesn't leave a ".docx" in the middle.
      const destino = await dialogos.salvar({
        janela,
        titulo: 'Salvar o documento',
        nome: `${modelo.nome.replace(/\.docx$/i, '')} — ${valores.cliente}.docx`,
        filtro: { nome: 'Documento Word', extensoes: ['docx'] },
      });
      if (!destino) return { cancelado: true };
      // Both paths are made absolute before they are compared, and this must stay ahead of the
      // write: the filled copy would otherwise replace the model and its placeholders.
      if (resolve(destino) === resolve(original))
        throw new Error('Escolha outro nome: este arquivo é o próprio modelo');
      gravarArquivo(destino, docx, { modo: 0o600 });
      // What the user still has to check by hand. The file is already saved by now, so these notes
      // accompany a success and stop nothing.
      const conferir = [
        ...quemAssina(fontes.cliente),
        ...(campos.includes('oab') ? semUf(valores.oab) : []),
        ...(aMao.length ? [`Falta preencher no Word: ${aMao.join(', ')}.`] : []),
      ];
      return { salvo: true, campos, arquivo: basename(destino), conferir };
    },
  };
}
