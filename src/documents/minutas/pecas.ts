/*
 * Keeps documents as chains of versions in one list per folder. Records with the same cadeiaDe are
 * one document, and the highest versaoDe among them is the current one. Saving appends a record
 * and approving puts a copy in a record's place, each time by handing a whole new list to
 * colecao.gravar. Records are compared by identity, so a method must read the list once and work
 * on that same array.
 */
import { randomUUID } from 'node:crypto';
import type { Colecao } from '../../disk/colecao.js';
import { porLista } from '../../disk/json.js';
import { agoraIso } from '../../shared/datas.js';
import {
  emPreenchimento,
  MAIOR_TEXTO,
  type Minuta,
  type MinutaListada,
  statusDe,
  type VersaoMinuta,
} from '../../shared/documents/minutas.js';
import { comoRegistro, comoTexto, nomeComparavel, ordemDeTexto } from '../../shared/texto.js';
import { validar } from './validacao-minuta.js';

type Minutas = readonly Minuta[];

/** Records of earlier formats know neither: each began a document of its own. */
const cadeiaDe = ({ documentoRaizId, id }: Minuta): string => documentoRaizId || id;
/**
 * A record without a usable number counts as version 1, so the next one saved is 2.
 */
const versaoDe = ({ versao }: Minuta): number => (Number.isFinite(versao) ? versao : 1);

/** The latest version of each document. */
const ultimas = porLista((minutas: Minutas) => {
  const porCadeia = new Map<string, Minuta>();
  for (const minuta of minutas) {
    const atual = porCadeia.get(cadeiaDe(minuta));
    // On equal numbers the earlier record in the list stays.
    if (!atual || versaoDe(minuta) > versaoDe(atual)) porCadeia.set(cadeiaDe(minuta), minuta);
  }
  return porCadeia;
});

/** The same, the newest first. */
const atuais = porLista((minutas: Minutas) =>
  [...ultimas(minutas).values()].sort((a, b) => ordemDeTexto(comoTexto(b.criadoEm), comoTexto(a.criadoEm))),
);

/**
 * Keyed by the record object: an approved copy is a new key and gets its new status, while a
 * record changed in place would keep the old one.
 */
const listadas = new WeakMap<Minuta, MinutaListada>();

function comoListada(minuta: Minuta): MinutaListada {
  const { id, titulo, processoId, versao, criadoEm } = minuta;
  const listada = listadas.get(minuta) ?? { id, titulo, processoId, versao, criadoEm, status: statusDe(minuta) };
  listadas.set(minuta, listada);
  return listada;
}

/** A frozen list is sent to a page only once. */
const emLista = porLista((minutas: Minutas) => Object.freeze(atuais(minutas).map(comoListada)));

export function localizar(minutas: Minutas, id: unknown): Minuta {
  const minuta = minutas.find((outra) => outra.id === id);
  if (!minuta) throw new Error('Esta minuta não existe mais');
  return minuta;
}

function conferir(entrada: unknown) {
  const dados = comoRegistro(entrada) ?? {};
  const { titulo, texto, formulario = null } = dados;
  // The chain ends in the trimmed title, so one of spaces alone fails. Lengths are measured before
  // trimming.
  const valida =
    typeof titulo === 'string' &&
    typeof texto === 'string' &&
    titulo.length <= 200 &&
    texto.length <= MAIOR_TEXTO &&
    titulo.trim();
  if (!valida) throw new Error('Dê um título à minuta; o texto vai até 200.000 caracteres');
  if (formulario !== null && !comoRegistro(formulario)) throw new Error('Formulário inválido');
  // Only known fields are returned, so an id or an approval sent along never reaches the record.
  return {
    processoId: comoTexto(dados.processoId),
    titulo: titulo.trim(),
    texto,
    tipo: comoTexto(dados.tipo),
    formulario: formulario as Minuta['formulario'],
    revisadoPorProfissional: dados.revisadoPorProfissional === true,
  };
}

/** The office's documents. A version is never changed or removed: saving writes the next one. */
export function criar({ pasta, colecao }: { pasta: string; colecao: Colecao<Minutas> }) {
  const ler = (): Minutas => colecao.ler(pasta);

  function versoes(id: unknown): VersaoMinuta[] {
    const minutas = ler();
    const cadeia = cadeiaDe(localizar(minutas, id));
    return minutas
      .filter((minuta) => cadeiaDe(minuta) === cadeia)
      .sort((a, b) => versaoDe(b) - versaoDe(a))
      .map((minuta) => {
        const { id, versao, titulo, criadoEm, revisadoPorProfissional, aprovadoEm } = minuta;
        return { id, versao, titulo, criadoEm, revisadoPorProfissional, status: statusDe(minuta), aprovadoEm };
      });
  }

  function salvar(entrada: unknown): Minuta {
    const dados = conferir(entrada);
    const minutas = ler();
    // Read from the raw input because conferir drops it; null or absent begins a new document.
    const origemId = comoRegistro(entrada)?.novaVersaoDeId ?? null;
    const origem = origemId === null ? undefined : localizar(minutas, origemId);
    if (origem) {
      if (comoTexto(origem.processoId) !== dados.processoId || comoTexto(origem.tipo) !== dados.tipo) {
        throw new Error('Uma minuta não muda de processo nem de modelo. Crie outra');
      }
      // With versions 1 and 2 stored, saving from 1 would make a second version 2.
      if (ultimas(minutas).get(cadeiaDe(origem)) !== origem) {
        throw new Error('Já existe uma versão mais nova. Edite a mais nova.');
      }
    }
    const agora = agoraIso();
    const minuta: Minuta = {
      id: randomUUID(),
      documentoRaizId: origem ? cadeiaDe(origem) : randomUUID(),
      versao: origem ? versaoDe(origem) + 1 : 1,
      versaoAnteriorId: origem?.id ?? null,
      ...dados,
      criadoEm: agora,
      atualizadoEm: agora,
      status: statusDe(dados),
    };
    colecao.gravar(pasta, [...minutas, minuta]);
    return minuta;
  }

  function aprovar(id: unknown, responsavel = ''): Minuta {
    const minutas = ler();
    const minuta = localizar(minutas, id);
    if (ultimas(minutas).get(cadeiaDe(minuta)) !== minuta) {
      throw new Error('Só a última versão pode ser aprovada');
    }
    // The text is checked even when the record is already approved; a second approval then returns
    // it with its first date and name.
    validar(minuta.texto);
    if (emPreenchimento(minuta.texto)) throw new Error('Complete a minuta antes de aprovar');
    if (minuta.aprovadoEm) return minuta;
    const aprovada: Minuta = {
      ...minuta,
      aprovadoEm: agoraIso(),
      aprovadoPor: (responsavel || 'Profissional local').slice(0, 120),
      status: 'Aprovado',
    };
    colecao.gravar(
      pasta,
      minutas.map((outra) => (outra === minuta ? aprovada : outra)),
    );
    return aprovada;
  }

  function doCliente(nome: unknown): Minutas {
    const procurado = nomeComparavel(nome);
    // Only current versions count: a client named just in an older one is not found.
    return atuais(ler()).filter(({ formulario }) => formulario && nomeComparavel(formulario.cliente) === procurado);
  }

  return {
    ler,
    listarAtuais: (): Minutas => atuais(ler()),
    listar: () => emLista(ler()),
    doCliente,
    versoes,
    salvar,
    aprovar,
  };
}
