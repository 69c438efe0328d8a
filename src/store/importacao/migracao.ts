/*
 * Turns an export from another system into lawsuits of the office, through a session held in
 * memory between requests. `previsualizar` reads the chosen file and opens the session, `mapear`
 * and `revisar` replace it with an adjusted copy, and `importar` uses it up. Each step but the
 * first needs a session younger than 30 minutes, and those that take a token need the current one.
 * Digests of the export and of the data files tie the import to what the preview saw. Writing is
 * left to `gravarImportacao`, after the plan has been checked in memory.
 */
import { createHash, randomUUID } from 'node:crypto';
import { existsSync, readFileSync, statSync } from 'node:fs';
import { basename, join } from 'node:path';
import { extensaoDe } from '../../disk/arquivos-guardados.js';
import * as csv from '../../formats/csv.js';
import { MAX_LINHAS, numeroDaLinha } from '../../formats/tabela.js';
import { agoraIso } from '../../shared/datas.js';
import type { Cancelado } from '../../shared/pedidos.js';
import type { Dialogos } from '../../shared/sistema.js';
import type { AnaliseMigracao, ResultadoMigracao } from '../../shared/store/migracao.js';
import { EXTENSAO } from '../backup/copia.js';
import { salvar } from '../cadastros/cadastros.js';
import { COLECOES } from '../colecoes.js';
import { ultimoNumeroInterno } from '../processos/processos.js';
import { trabalhoGuardado } from '../recuperacao.js';
import { ARQUIVOS, gravarImportacao, recuperar } from './diario-importacao.js';
import { read } from './leitores-importacao.js';
import { acharResponsavel, conferirPlano, planejar } from './plano-migracao.js';
import {
  type Exame,
  examinarSessao,
  responder,
  responsaveisDe,
  type Sessao,
  validarCorrecao,
  validarMapeamento,
} from './previa-migracao.js';
import { type HistoricoMigrado, materializar } from './registros-pacote.js';

/**
 * Half an hour in milliseconds. The limit itself still counts as valid, one millisecond more
 * doesn't.
 */
const VALIDADE = 30 * 60_000;
/** Far more than the histories of as many lawsuits as are read. */
const MAIOR_ARQUIVO = 128 * 1024 * 1024;
/**
 * This only narrows what the dialog offers; how the file is read depends on its extension later
 * on.
 */
const FILTRO = { nome: 'Processos', extensoes: ['csv', 'json', 'xlsx', 'xls', 'xml', 'txt', 'zip'] };

const sha256 = (conteudo: string | Uint8Array): string => createHash('sha256').update(conteudo).digest('hex');

/** Tells whether any data file that an import may change was changed, by whomever. */
const carimbar = (pasta: string): string =>
  ARQUIVOS.map((nome) => join(pasta, nome))
    .map((arquivo) => (existsSync(arquivo) ? sha256(readFileSync(arquivo)) : 'ausente'))
    .join();

/** With his first lawsuits the owner becomes one of those who can be given something. */
function registrarDono(pasta: string, { novos }: Exame): void {
  const equipe = responsaveisDe(pasta);
  // The owner is the member without an id, which means he isn't registered yet. When there is
  // none, nothing needs to be done.
  const dono = equipe.find(({ id }) => !id);
  const achar = acharResponsavel(equipe);
  // Compared as the same object, so he is registered only if at least one new lawsuit resolves to
  // him and to no colleague.
  if (!dono || !novos.some(({ responsavel }) => achar(responsavel) === dono)) return;
  salvar(pasta, 'colaboradores', { nome: dono.nome, status: dono.status });
}

/** Plans every record in memory, checks the plan, then writes it. */
function importarExame(pasta: string, { arquivo, hash, pacote }: Sessao, exame: Exame): ResultadoMigracao {
  const anteriores = COLECOES.processos.ler(pasta);
  // Taken before planning, which numbers the new lawsuits from here. With 12 as the last and two
  // new ones, the sequence is stored as 14.
  const ultimo = ultimoNumeroInterno(pasta, anteriores);
  // Carries a shortened digest of the path, not the path itself, along with the full digest of the
  // content.
  const origem = { arquivo: sha256(arquivo).slice(0, 16), hash };
  // Has to come before the staff is read again below: only then does the owner have an id that the
  // plan can give to his lawsuits.
  registrarDono(pasta, exame);
  const equipe = responsaveisDe(pasta);
  const plano = planejar(exame.novos, COLECOES.clientes.ler(pasta), equipe, ultimo, origem);

  // Needs the planned lawsuits, since the entries name theirs by CNJ number and the records refer
  // to it by the id just given.
  const extras = materializar(exame.pacote.dados, plano.processos, equipe, pacote);
  // Gathers the histories by lawsuit in the order of the package, so each lawsuit is extended
  // once.
  const historicos = new Map<string, HistoricoMigrado[]>();
  for (const item of extras.historicos) {
    historicos.set(item.processoId, [...(historicos.get(item.processoId) ?? []), item]);
  }
  const novos = plano.processos.map((processo) => {
    const historicoMigrado = historicos.get(processo.id);
    return historicoMigrado ? { ...processo, historicoMigrado } : processo;
  });
  const processos = [...anteriores, ...novos];
  // Checked together with the lawsuits already stored, and before the first write of the plan, so
  // that a failure here leaves those collections as they were.
  conferirPlano(processos, plano.clientes);

  // Only collections that gain a record are passed on; the files of the others are neither created
  // nor rewritten.
  const acrescidas = (['solicitacoes', 'prazos', 'financeiro'] as const)
    .filter((nome) => extras.registros[nome].length)
    .map((nome) => [nome, [...COLECOES[nome].ler(pasta), ...extras.registros[nome]]]);
  const backup = gravarImportacao(pasta, {
    colecoes: {
      clientes: plano.clientes,
      processos,
      sequencia: { ultimo: ultimo + novos.length },
      ...Object.fromEntries(acrescidas),
    },
    anexos: extras.anexos,
    auditoria: {
      pacote: exame.pacote.contagem,
      data: agoraIso(),
      arquivo: basename(arquivo),
      sha256Arquivo: hash,
      previsualizados: exame.total,
      novosImportados: novos.length,
      duplicadosIgnorados: exame.contagem.duplicados,
      pendencias: exame.contagem.pendencias,
      ignoradosManualmente: exame.descartadas,
      processosTotal: processos.length,
      clientesTotal: plano.clientes.length,
      reconciliacao: 'contagem+UUID+CNJ+cliente+area+responsavel+status+abertura+sha256',
    },
  });
  return {
    importados: novos.length,
    duplicados: exame.contagem.duplicados,
    backup,
    pacote: exame.pacote.contagem,
    processosTotal: processos.length,
    clientesTotal: plano.clientes.length,
  };
}

/** Imports lawsuits that another system exported: a preview that writes nothing, then one import, whole or not at all. */
export function criar({ pasta, dialogos }: { pasta: string; dialogos: Dialogos }) {
  let aberta: Sessao | undefined;

  const vale = (sessao: Sessao | undefined): sessao is Sessao =>
    sessao !== undefined && Date.now() - sessao.gerado <= VALIDADE;

  function exigirSessao(token: unknown): Sessao {
    // With no session open, an undefined token would equal the missing one, so the validity is
    // asked as well.
    if (aberta?.token !== token || !vale(aberta)) {
      throw new Error('A análise ficou velha. Analise o arquivo de novo');
    }
    return aberta;
  }

  /** The session changes only once its new analysis has succeeded. */
  function analisarCom(sessao: Sessao): AnaliseMigracao {
    // May throw. The assignment comes after it, so a refused mapping or correction leaves the
    // previous session usable.
    const resposta = responder(pasta, sessao);
    aberta = sessao;
    return resposta;
  }

  return {
    async previsualizar(janela: unknown): Promise<AnaliseMigracao | Cancelado> {
      // An interrupted import is dealt with before anything else, because the preview would
      // otherwise compare the file with a half-written store.
      const { trabalho } = recuperar(pasta);
      if (trabalho) throw new Error(trabalhoGuardado('importação', trabalho));
      const arquivo = await dialogos.abrir({
        janela,
        titulo: 'Escolher o arquivo',
        filtro: FILTRO,
      });
      // Leaves before the session is touched: cancelling the dialog keeps an earlier preview
      // alive.
      if (!arquivo) return { cancelado: true };
      if (extensaoDe(arquivo) === `.${EXTENSAO}`) {
        throw new Error('Este é um backup do Vestorin: restaure-o em Configurações e backup');
      }
      // Asked of the file system before reading, so that a huge file never gets into memory.
      if (statSync(arquivo).size > MAIOR_ARQUIVO) throw new Error('O arquivo passa de 128 MB');
      const bytes = readFileSync(arquivo);
      const leitura = read(bytes, extensaoDe(arquivo), csv);
      if (leitura.rows.length > MAX_LINHAS) throw new Error('O arquivo passa de 20.000 registros');
      // The digest is taken from the very bytes that were parsed. A new file starts without
      // mapping or corrections, under a new token that makes the old one useless.
      return analisarCom({
        ...leitura,
        token: randomUUID(),
        arquivo,
        hash: sha256(bytes),
        mapeamento: {},
        ajustes: new Map(),
        gerado: Date.now(),
        carimbo: carimbar(pasta),
      });
    },

    /** Compared anew with what the office has by now. */
    retomar: (): AnaliseMigracao | Cancelado =>
      vale(aberta) ? analisarCom({ ...aberta, carimbo: carimbar(pasta) }) : { cancelado: true },

    /** Corrections were made under the old mapping, so they go with it. */
    mapear(token: unknown, mapeamento: unknown): AnaliseMigracao {
      const sessao = exigirSessao(token);
      return analisarCom({ ...sessao, mapeamento: validarMapeamento(sessao, mapeamento), ajustes: new Map() });
    },

    revisar(token: unknown, linha: unknown, campos: unknown, descartar: unknown): AnaliseMigracao {
      const sessao = exigirSessao(token);
      // Pages send the line number of the file, while corrections are kept by index. The
      // comparison is strict, so a number sent as text finds no line.
      const indice = sessao.rows.findIndex((_linha, outro) => numeroDaLinha(sessao.rows, outro) === linha);
      if (indice < 0) throw new Error('Linha não encontrada');
      // When a line is discarded, its fields aren't looked at and may be null.
      const ajuste = descartar ? 'descartada' : validarCorrecao(campos);
      // The map is copied, because changing the one in the open session would keep the correction
      // even if the analysis then failed. A later adjustment of the same line replaces the earlier
      // one, so a correction also brings a discarded line back.
      return analisarCom({ ...sessao, ajustes: new Map(sessao.ajustes).set(indice, ajuste) });
    },

    importar(token: unknown): ResultadoMigracao {
      const sessao = exigirSessao(token);
      // The file is read again only for its digest; the records imported are the ones parsed for
      // the preview.
      if (sha256(readFileSync(sessao.arquivo)) !== sessao.hash) {
        throw new Error('O arquivo mudou depois da análise. Analise-o de novo');
      }
      // Another record saved meanwhile could make a duplicate of a line that was shown as new.
      if (carimbar(pasta) !== sessao.carimbo) {
        throw new Error('Os dados do escritório mudaram depois da análise. Analise o arquivo de novo');
      }
      // Examined again and not taken from the preview, whose answer was made for the page and
      // isn't kept.
      const exame = examinarSessao(pasta, sessao);
      if (!exame.apto) throw new Error('Corrija antes o que está marcado');
      // Asked apart from `apto`, so an import without new lawsuits stops here instead of writing a
      // backup and an audit for nothing.
      if (!exame.novos.length) throw new Error('Não há processos novos para importar');
      const resultado = importarExame(pasta, sessao, exame);
      // Cleared only after success: if the import throws, the session stays open, and once it has
      // worked the token can't be used again.
      aberta = undefined;
      return resultado;
    },
  };
}
