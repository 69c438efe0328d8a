import { join } from 'node:path';
import { expect } from 'vitest';
import { criarServidorCentral } from '../src/central-servidor/servidor.js';
import { novaPessoa, novoEscritorio } from './escritorio-no-servidor.js';
import { novaPasta } from './pasta-de-testes.js';
import { criarPedidor, type Resposta } from './pedir.js';
import { escritorioLocal } from './servico-local.js';

/** One request of an office's day, sent to the central server and to the local service. */
interface Passo {
  /**
   * `ana GET clientes/{cliente}`: who asks, and for what. `helena` manages, `ana` has the usual rights, `beto` none,
   * `carla` manages another office; without a name nobody is signed in. `{cliente}` stands for what an earlier step kept
   * under that name, `{ana}` for a person's account.
   */
  pede: string;
  /** The same names may stand as values. */
  envia?: object;
  /** Keeps the id of what was answered, or the person who signed in. */
  guarda?: string;
  /** Where the two differ on purpose: each one's status, or the sentence of its refusal. */
  difere?: readonly [central: number | string, local: number | string];
}

type Nomes = Record<string, string>;

interface Servidor {
  pedir: ReturnType<typeof criarPedidor>;
  pessoas: Record<string, { id: string; vinculoId: string; token: string }>;
  parar(): Promise<void>;
}

async function central(): Promise<Servidor> {
  const servidor = criarServidorCentral({ arquivo: join(novaPasta(), 'central.db') });
  const { db } = servidor;
  const escritorioId = novoEscritorio(db, 'Prado & Lemos');
  const pessoas = {
    helena: novaPessoa(db, escritorioId, 'Helena Prado', [], 'gerente'),
    ana: novaPessoa(db, escritorioId, 'Ana Lemos'),
    beto: novaPessoa(db, escritorioId, 'Beto Reis', []),
    carla: novaPessoa(db, novoEscritorio(db, 'Dias Advogados'), 'Carla Dias', [], 'gerente'),
  };
  return { pedir: criarPedidor(await servidor.iniciar()), pessoas, parar: servidor.parar };
}

async function local(): Promise<Servidor> {
  const { servico, helena, ana, beto, carla } = escritorioLocal();
  const { port } = await servico.iniciar();
  return { pedir: criarPedidor(port), pessoas: { helena, ana, beto, carla }, parar: servico.parar };
}

const trocar = (texto: string, nomes: Nomes): string =>
  texto.replace(/\{(\w+)\}/g, (_, nome: string) => nomes[nome] ?? expect.fail(`Nada guardado como ${nome}`));

/** What must be the same on both: no ids, tokens or moments, no empty fields, and fields and lists in one order. */
function comparavel(valor: unknown, ignorados: ReadonlySet<string>, dentroDe = ''): unknown {
  if (typeof valor === 'string') {
    if (/^[\w-]{36,}$/.test(valor)) return '(id)';
    return /^\d{4}-\d\d-\d\dT/.test(valor) ? '(momento)' : valor;
  }
  if (Array.isArray(valor)) {
    const itens = valor.map((item) => comparavel(item, ignorados, dentroDe));
    return itens.sort((a, b) => (JSON.stringify(a) < JSON.stringify(b) ? -1 : 1));
  }
  if (typeof valor !== 'object' || valor === null) return valor;
  return Object.fromEntries(
    Object.entries(valor)
      .sort(([a], [b]) => (a < b ? -1 : 1))
      .filter(
        ([campo, conteudo]) => conteudo !== null && !ignorados.has(campo) && !ignorados.has(`${dentroDe}.${campo}`),
      )
      .map(([campo, conteudo]) => [campo, comparavel(conteudo, ignorados, campo)]),
  );
}

const resumo = ({ status, corpo }: Resposta, esperado: number | string) =>
  typeof esperado === 'number' ? status : corpo.erro;

/**
 * Runs the same steps on both servers and expects the same answers. `soDeUm` names the fields that only one of them
 * answers or that say the same in another way, as `campo` wherever it stands or as `dentro.campo`.
 */
export async function compararServidores(roteiro: readonly Passo[], soDeUm: readonly string[] = []): Promise<void> {
  // Only the central server has lists so long that they travel as changes.
  const ignorados = new Set(['marca', ...soDeUm]);
  const servidores = await Promise.all([central(), local()]);
  const guardados = servidores.map(
    ({ pessoas }): Nomes =>
      Object.fromEntries(
        Object.entries(pessoas).flatMap(([nome, { id, vinculoId }]) => [
          [nome, id],
          [`vinculoDe_${nome}`, vinculoId],
        ]),
      ),
  );

  async function pedir(servidor: Servidor, nomes: Nomes, { pede, envia, guarda }: Passo): Promise<Resposta> {
    const corpo = envia && JSON.parse(trocar(JSON.stringify(envia), nomes));
    const [, quem = '', linha = ''] = /^(?:(\w+) )?((?:GET|POST) .+)$/.exec(trocar(pede, nomes)) ?? [];
    const resposta = await servidor.pedir(linha, corpo, servidor.pessoas[quem]);
    if (!guarda) return resposta;
    const { conversaId, id = conversaId, token, usuario, marca: _marca, ...outros } = resposta.corpo;
    const [dentro] = Object.values<{ id?: string } | null>(usuario ? { usuario } : outros).flat();
    const guardado: string = id ?? dentro?.id ?? expect.fail(`${pede}: ${JSON.stringify(resposta)}`);
    nomes[guarda] = guardado;
    if (token) servidor.pessoas[guarda] = { id: guardado, vinculoId: '', token };
    return resposta;
  }

  try {
    for (const passo of roteiro) {
      const [noCentral, noLocal] = await Promise.all(
        servidores.map((servidor, i) => pedir(servidor, guardados[i]!, passo)),
      );
      const onde = `${passo.pede} ${JSON.stringify(passo.envia ?? '')}`;
      if (passo.difere) {
        const [umCentral, umLocal] = passo.difere;
        expect([resumo(noCentral!, umCentral), resumo(noLocal!, umLocal)], onde).toEqual(passo.difere);
      } else {
        expect(comparavel(noLocal, ignorados), onde).toEqual(comparavel(noCentral, ignorados));
      }
    }
  } finally {
    await Promise.all(servidores.map(({ parar }) => parar()));
  }
}
