import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { lerJson, semNulos } from '../../disk/json.js';
import { type AlertaDjen, ARQUIVO_DE_ALERTAS, type NovidadeDjen } from '../../shared/consultation/monitoramento.js';
import { agoraIso } from '../../shared/datas.js';
import { comoLista, comoRegistro, comoTexto, ordemDeTexto, somenteDigitos } from '../../shared/texto.js';
import { gravar } from './arquivo.js';
import { sha256 } from './sha256.js';

// The local alert box. An alert asks a person to look at the source; nothing is sent anywhere.

const MAX = 2000;
const MAX_ORIGEM = 80;
const LIMITE_PADRAO = 300;
const LIMITE_MAXIMO = 1000;

const arquivoDe = (pasta: string): string => join(pasta, ARQUIVO_DE_ALERTAS);

export function ler(pasta: string): readonly AlertaDjen[] {
  const valor = lerJson(arquivoDe(pasta));
  return Array.isArray(valor) ? (semNulos(valor) as readonly AlertaDjen[]) : [];
}

const chaveDe = (novidade: NovidadeDjen): string => novidade.chave || sha256(JSON.stringify(novidade));

export interface LoteDeNovidades {
  acompanhamentoId: string;
  origem: string;
  novidades: readonly NovidadeDjen[];
}

/** Whom a publication names besides: one summons may be for two lawyers of the office. */
function comOrigem(alerta: AlertaDjen, origem: string): AlertaDjen {
  const origens = alerta.origem.split(', ').filter(Boolean);
  const todas = [...origens, origem].join(', ');
  return !origem || origens.includes(origem) || todas.length > MAX_ORIGEM ? alerta : { ...alerta, origem: todas };
}

/** Adds what the box doesn't know yet, and answers that: the same news never makes two alerts. */
export function registrar(
  pasta: string,
  { acompanhamentoId, origem, novidades }: LoteDeNovidades,
): readonly AlertaDjen[] {
  const caixa = [...ler(pasta)];
  const lugares = new Map(caixa.map(({ chave }, lugar) => [chave, lugar]));
  const criadoEm = agoraIso();
  const criados: AlertaDjen[] = [];
  let mudou = false;
  for (const novidade of novidades) {
    const chave = chaveDe(novidade);
    const lugar = lugares.get(chave);
    if (lugar !== undefined) {
      const alerta = comOrigem(caixa[lugar]!, origem);
      mudou ||= alerta !== caixa[lugar];
      caixa[lugar] = alerta;
      continue;
    }
    const criado: AlertaDjen = {
      id: randomUUID(),
      chave,
      acompanhamentoId,
      origem: origem.slice(0, MAX_ORIGEM),
      processo: novidade.processo.slice(0, 25),
      tipo: (novidade.tipo || 'Comunicação').slice(0, 160),
      orgao: novidade.orgao.slice(0, 160),
      data: novidade.data.slice(0, 20),
      lido: false,
      criadoEm,
    };
    criados.push(criado);
    lugares.set(chave, caixa.length);
    caixa.push(criado);
  }
  if (criados.length || mudou) gravar(arquivoDe(pasta), semExcesso(caixa));
  return criados;
}

/** A full box lets its oldest read alerts go. What nobody has read yet stays, however much it is. */
function semExcesso(caixa: readonly AlertaDjen[]): readonly AlertaDjen[] {
  if (caixa.length <= MAX) return caixa;
  const porIdade = caixa.toSorted((a, b) => ordemDeTexto(a.criadoEm, b.criadoEm));
  const saem = new Set(porIdade.filter(({ lido }) => lido).slice(0, caixa.length - MAX));
  return porIdade.filter((alerta) => !saem.has(alerta));
}

/** Newest first. What nobody has read yet, or what concerns some lawsuits, comes whole, unless fewer are asked for. */
export function listar(pasta: string, opcoes?: unknown): readonly AlertaDjen[] {
  const { apenasNaoLidos, apenasLidos, numeros, limite } = comoRegistro(opcoes) ?? {};
  const deles = Array.isArray(numeros) && new Set(numeros);
  const todos = limite === undefined && (apenasNaoLidos === true || apenasLidos === true || deles);
  const quantos = todos ? undefined : Math.min(Math.max(Number(limite ?? LIMITE_PADRAO) || 1, 1), LIMITE_MAXIMO);
  return ler(pasta)
    .filter(({ lido }) => (lido ? !apenasNaoLidos : !apenasLidos))
    .filter(({ processo }) => !deles || deles.has(somenteDigitos(processo)))
    .sort((a, b) => ordemDeTexto(b.criadoEm, a.criadoEm))
    .slice(0, quantos);
}

export const contarNaoLidos = (pasta: string): number => ler(pasta).filter(({ lido }) => !lido).length;

export function marcarLido(pasta: string, id: unknown): AlertaDjen {
  const { caixa, alerta } = encontrar(pasta, id);
  if (alerta.lido) return alerta;
  const lido = { ...alerta, lido: true, lidoEm: agoraIso() };
  gravar(
    arquivoDe(pasta),
    caixa.map((item) => (item === alerta ? lido : item)),
  );
  return lido;
}

/** Those that stood on the screen, since others may have come: as read, or as still to be read. Without a list, all. */
export function marcarTodosLidos(pasta: string, ids: unknown, lidos = true): { marcados: number } {
  const vistos = new Set(Array.isArray(ids) ? ids : []);
  const caixa = ler(pasta);
  const muda = ({ id, lido }: AlertaDjen) => lido !== lidos && (ids === undefined || vistos.has(id));
  const marcados = caixa.filter(muda).length;
  // Whoever puts one back leaves the moment: it waits for his press from then on.
  const leitura = lidos ? { lido: true, lidoEm: agoraIso() } : { lido: false };
  if (marcados) {
    gravar(
      arquivoDe(pasta),
      caixa.map((alerta) => (muda(alerta) ? { ...alerta, ...leitura } : alerta)),
    );
  }
  return { marcados };
}

/** What the box has of publications whose texts are on a page, by the gazette's own keys. */
export function dosTeores(pasta: string, chaves: unknown): Readonly<Record<string, AlertaDjen>> {
  const pedidas = new Map(comoLista(chaves).map((chave) => [sha256(comoTexto(chave)), comoTexto(chave)]));
  return Object.fromEntries(
    ler(pasta).flatMap((alerta) => {
      const chave = pedidas.get(alerta.chave);
      return chave ? [[chave, alerta]] : [];
    }),
  );
}

export function remover(pasta: string, id: unknown): true {
  const { caixa, alerta } = encontrar(pasta, id);
  gravar(
    arquivoDe(pasta),
    caixa.filter((item) => item !== alerta),
  );
  return true;
}

function encontrar(pasta: string, id: unknown) {
  const caixa = ler(pasta);
  const alerta = caixa.find((item) => item.id === comoTexto(id));
  if (!alerta) throw new Error('Esta novidade não existe mais.');
  return { caixa, alerta };
}
