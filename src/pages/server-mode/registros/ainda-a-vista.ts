/*
 * Once a record has been restricted, works out where the rest of the office can still come across
 * it, and tells the user in one message with buttons to those pages. avisarDoQueFicaAVista finds
 * the copies through criarPares, takes counts from doProcesso or doCliente as AVista, drops the
 * zeros and builds the sentence. lerColegas gives the test of who sees a record, used for the
 * record itself, for its copies and for the lawsuits that name a client. No record is changed
 * here.
 */
import type { TipoDeItem } from '../../../shared/server/itens-modulares.js';
import { permite } from '../../../shared/server/permissoes.js';
import type { RegistroEscritorio, TipoDeRegistro } from '../../../shared/server/registros.js';
import { nomeComparavel, somenteDigitos } from '../../../shared/texto.js';
import { btn, el } from '../../base/elementos.js';
import { plural } from '../../base/formatos.js';
import { toast } from '../../base/mensagens.js';
import { pagina } from '../moldura.js';
import { navegar } from '../navegacao.js';
import type { ChaveDoServidor } from '../paginas.js';
import { sessao } from '../sessao.js';
import { dadosDe } from './campos-do-registro.js';
import { criarPares } from './copias.js';
import { lerRegistros } from './ler-registros.js';

/** What may belong to a lawsuit and has an access of its own, the page where it stands, and the words for it. */
const ITENS: readonly (readonly [tipo: TipoDeItem, onde: ChaveDoServidor, um: string, varios: string])[] = [
  ['agenda', 'agenda', 'compromisso', 'compromissos'],
  ['prazos', 'prazos', 'prazo', 'prazos'],
  ['tarefas', 'prazos', 'tarefa', 'tarefas'],
  ['minutas', 'minutas', 'minuta', 'minutas'],
  ['publicacoes', 'publicacoes', 'publicação', 'publicações'],
];

/**
 * One kind of thing still in sight: `onde` is the page its button opens, `quantos` decides whether
 * it is mentioned, and `nome` is the wording already chosen for that count.
 */
interface AVista {
  onde: ChaveDoServidor;
  quantos: number;
  nome: string;
}

const contar = (onde: ChaveDoServidor, quantos: number, um: string, varios: string): AVista => ({
  onde,
  quantos,
  nome: plural(quantos, um, varios),
});

/** The papers and dates of a lawsuit, also those that were entered for a copy of it. */
async function doProcesso(registro: RegistroEscritorio, copias: readonly RegistroEscritorio[]): Promise<AVista[]> {
  const ids = [registro, ...copias].map(({ id }) => id);
  const numero = somenteDigitos(dadosDe('processos', registro).numeroCNJ);
  // An item belongs by the id of the lawsuit or of a copy, or else by its number in one of three
  // fields, compared by digits alone. Without a number of its own the lawsuit is matched by id
  // only, or items with an empty number would count as its own.
  const dele = ({ processoId, numeroCNJ, processo, processoCNJ }: Readonly<Record<string, string>>) =>
    ids.includes(processoId ?? '') ||
    (numero && [numeroCNJ, processo, processoCNJ].map(somenteDigitos).includes(numero));
  // The answers keep the order of the requests: documents first, then one list for each entry of
  // ITENS, so that `listas[i]` below belongs to `ITENS[i]`.
  const [documentos, ...listas] = await Promise.all([
    lerRegistros('documentos'),
    ...ITENS.map(([tipo]) => vestorin.operacionalListarModulo(tipo)),
  ]);
  const abertos = documentos.filter((um) => um.visibilidade === 'escritorio' && dele(dadosDe('documentos', um)));
  return [
    contar('documentos', abertos.length, 'documento', 'documentos'),
    ...ITENS.map(([, onde, um, varios], i) => {
      const itens = listas[i]!.registros.filter(
        ({ visibilidade, dados }) => visibilidade === 'escritorio' && dele(dados),
      );
      return contar(onde, itens.length, um, varios);
    }),
  ];
}

/**
 * Parts words by one space and puts one at each end, so that `includes` finds whole words only: '
 * ana lima ' is in ' ana lima e outros ' but not in ' mariana lima '.
 */
const palavras = (texto: unknown): string => ` ${nomeComparavel(texto).replace(/[^a-z\d']+/g, ' ')} `;

/** Answers how to find the colleagues who see a restricted record beside the managers. */
export async function lerColegas(tipo: TipoDeRegistro) {
  const { vinculos } = await vestorin.operacionalEquipe();
  const colegas = vinculos.filter(
    ({ ativo, perfil, permissoes }) => ativo && perfil === 'colaborador' && permite(permissoes, tipo, 'visualizar'),
  );
  return async ({ id, criadoPor }: RegistroEscritorio) => {
    const { acessos } = await vestorin.operacionalAcessosDoRegistro(tipo, id);
    // Whoever entered the record counts as a reader, together with those who were given access one
    // by one.
    const entram = new Set([criadoPor, ...acessos.map(({ usuarioId }) => usuarioId)]);
    return colegas.filter(({ usuarioId }) => usuarioId && entram.has(usuarioId));
  };
}

/** The lawsuits and possible clients that go on naming a client. */
async function doCliente(registro: RegistroEscritorio): Promise<AVista[]> {
  // A client without a full name in the fields is looked for by the title of the record.
  const nome = palavras(dadosDe('clientes', registro).nomeCompleto || registro.titulo);
  const [processos, quemVe, { leads }] = await Promise.all([
    lerRegistros('processos'),
    lerColegas('processos'),
    sessao.atual.modoCentral ? vestorin.capLeads() : { leads: [] },
  ]);
  // A copy goes through here even when restricted, for the next step asks who can open it.
  const citam = processos.filter(
    (um) =>
      (um.visibilidade === 'escritorio' || um.origem) &&
      [um.titulo, dadosDe('processos', um).cliente].some((texto) => palavras(texto).includes(nome)),
  );
  // What isn't a copy got this far by being open to the office and counts at once; a copy counts
  // only if at least one colleague sees it.
  const abertos = await Promise.all(citam.map(async (um) => !um.origem || (await quemVe(um)).length > 0));
  // Who has become this client is hidden with her.
  const possiveis = leads.filter((lead) => lead.clienteId !== registro.id && palavras(lead.nome) === nome);
  return [
    contar('processos', abertos.filter(Boolean).length, 'processo com esse nome', 'processos com esse nome'),
    contar('captacao', possiveis.length, 'possível cliente com esse nome', 'possíveis clientes com esse nome'),
  ];
}

const NOMES = { processos: 'Processo', clientes: 'Cliente', documentos: 'Documento' } as const;
/**
 * Joins names as Portuguese does: three of them read 'a, b e c'.
 */
const lista = (nomes: readonly string[]): string => new Intl.ListFormat('pt-BR').format(nomes);

/**
 * What is hidden from the office leaves other things in sight, and stays open to some: whoever hid it has to know. This
 * takes the place of what was said before: `fica` is what he still has to read of that.
 */
export async function avisarDoQueFicaAVista(
  tipo: TipoDeRegistro,
  registro: RegistroEscritorio,
  fica: string,
): Promise<void> {
  const quemVe = await lerColegas(tipo);
  const veem = await quemVe(registro);
  const copias = criarPares(tipo, await lerRegistros(tipo))(registro);
  const leitores = await Promise.all(copias.map(quemVe));
  // A copy matters only if it shows the record to somebody who can't see the record itself. With
  // the record open to A, a copy open to A and B counts, and one open to A alone doesn't.
  // `includes` compares the objects themselves, which works because both lists come from the one
  // team read by lerColegas.
  const abertas = leitores.filter((colegas) => colegas.some((colega) => !veem.includes(colega))).length;
  const outros = { processos: doProcesso, clientes: doCliente, documentos: () => [] }[tipo];
  const aVista = [contar(tipo, abertas, 'cópia', 'cópias'), ...(await outros(registro, copias))].filter(
    ({ quantos }) => quantos,
  );
  // With nothing in sight and no colleague who sees it, no message is shown and the earlier one
  // isn't replaced.
  if (!aVista.length && !veem.length) return;
  // The verb is singular only for a single thing of a single kind: one deadline and one draft
  // together already take 'continuam'.
  const continua = aVista.length === 1 && aVista[0]!.quantos === 1 ? 'continua' : 'continuam';
  const caminhos = el('span', undefined, 'botoes');
  // Deadlines and tasks stand on the same page, and the set gives them one button.
  for (const onde of new Set(aVista.map(({ onde }) => onde))) {
    caminhos.append(btn(pagina(onde).rotulo, () => navegar(onde)));
  }
  const dele = tipo === 'processos' ? ' dele' : '';
  const resto = aVista.length
    ? `, mas ${lista(aVista.map(({ nome }) => nome))}${dele} ${continua} à vista da equipe`
    : '';
  const quem = veem.length ? ` Continua aberto a ${lista(veem.map(({ nome }) => nome))}.` : '';
  toast(`${NOMES[tipo]} restrito${resto}.${quem}${fica}`, true, caminhos);
}
