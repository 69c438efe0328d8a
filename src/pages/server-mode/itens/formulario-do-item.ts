import { formatarCNJ } from '../../../shared/cnj.js';
import { encerrado, type ItemModular, MODULOS } from '../../../shared/server/itens-modulares.js';
import { semAcentos, somenteDigitos } from '../../../shared/texto.js';
import type { Campo } from '../../base/campos.js';
import { escolher } from '../../base/dialogo.js';
import { abrirFormulario } from '../../base/formulario.js';
import { toast } from '../../base/mensagens.js';
import { aindaAqui } from '../../base/saida.js';
import { dizerSalvo } from '../../base/salvo.js';
import { irAoRegistro } from '../../base/tabela.js';
import { erroDeNumero, ligarCampoCNJ } from '../../lawsuit/campo-cnj.js';
import { lerAutoria, nomesDaEquipe } from '../autoria.js';
import { acompanharColegas, type Disputa } from '../edicao-simultanea.js';
import { sessao } from '../sessao.js';
import { type ModuloNaTela, moduloNaTela, situacaoDe } from './campos-dos-itens.js';
import { lerMomento } from './datas-dos-itens.js';
import {
  acharProcesso,
  acharRestrito,
  confirmarLeitores,
  exigirProcessos,
  lerProcessos,
  numeroDe,
  type Processos,
} from './processos-do-escritorio.js';

type Valores = Readonly<Record<string, string>>;

const TITULO: Campo = { chave: 'titulo', rotulo: 'Título', obrigatorio: true, colunas: 8, limite: 180 };
const DESCRICAO: Campo = { chave: 'descricao', rotulo: 'Descrição', tipo: 'paragrafo', limite: 8_000 };

/** An item as its form holds it, with the fields that the form doesn't ask for. */
const valoresDe = ({ titulo, situacao, descricao, dados }: ItemModular): Valores => ({
  ...dados,
  titulo,
  situacao: situacao || 'ativo',
  descricao,
});

/** The states that a list knows, and any other word. */
const SITUACAO: Campo = { chave: 'situacao', rotulo: 'Situação', colunas: 4, limite: 60 };

/** A state as it is stored, of the words that its form shows for it. */
const situacaoEscrita = (tipo: ModuloNaTela, palavras = ''): string =>
  moduloNaTela(tipo).situacoes?.find(([, nome]) => semAcentos(nome) === semAcentos(palavras))?.[0] ??
  (palavras || 'ativo');

/** The fields that hold a lawsuit's number, in one kind of items or another. */
const NUMEROS = ['numeroCNJ', 'processo'];

/**
 * Everybody who sees the agenda reads its items: of a restricted lawsuit they carry only the link, which says nothing. Any
 * other number, as that of an appeal, stands nowhere else.
 */
function semNumeroRestrito(tipo: ModuloNaTela, dados: Valores, processos: Processos): Valores {
  const processo = acharRestrito(processos, dados);
  const numero = somenteDigitos(dados.numeroCNJ);
  if (MODULOS[tipo] !== 'agenda' || !processo || !numero || numero !== numeroDe(processo)) return dados;
  return { ...dados, numeroCNJ: '', processoId: processo.id };
}

/** The last day of something that is still to be done. */
function diaDe(tipo: ModuloNaTela, { situacao, dados }: Pick<ItemModular, 'situacao' | 'dados'>): string | undefined {
  if (!['prazos', 'tarefas', 'agenda'].includes(tipo) || encerrado({ situacao })) return undefined;
  return lerMomento(dados.vencimento || dados.fim || dados.inicio).slice(0, 10);
}

/** Dates in the form of their fields; one that can't be read is shown beside its field, and stays until it is replaced. */
function comDatas(campos: readonly Campo[], valores: Valores): { campos: Campo[]; iniciais: Valores } {
  const iniciais = { ...valores };
  const comAjuda = campos.map((campo) => {
    const escrito = valores[campo.chave];
    if (!campo.tipo?.startsWith('date') || !escrito) return campo;
    const lido = lerMomento(escrito);
    iniciais[campo.chave] = campo.tipo === 'date' ? lido.slice(0, 10) : lido && `${lido}T00:00`.slice(0, 16);
    return lido ? campo : { ...campo, ajuda: `Estava escrito: ${escrito}` };
  });
  return { campos: comAjuda, iniciais };
}

/**
 * Two have written one draft, and no version of it is kept: asks whether the second text is to stand beside the first.
 * Whoever would rather read that one before goes back to his own.
 */
async function guardarAParte({ contado }: Disputa): Promise<boolean> {
  const caminho = await escolher(
    `${contado} O que fazer com o seu texto?`,
    ['trocar', 'Pôr no lugar do texto do colega'],
    ['nova', 'Salvar como nova minuta'],
  );
  if (!caminho) throw new Error('Nada foi salvo ainda.');
  return caminho === 'nova';
}

interface Formulario {
  /** The item that is edited, as it stands now: a colleague may have changed it since it was listed. */
  id?: string;
  /** What a new one begins with. */
  modelo?: Valores;
  aoSalvar(id: string): Promise<unknown>;
}

export async function formModulo(tipo: ModuloNaTela, { id, modelo = {}, aoSalvar }: Formulario): Promise<void> {
  const { titulos, campos: proprios } = moduloNaTela(tipo);
  let lido: ItemModular | undefined;
  const guardado = acompanharColegas(
    [TITULO, SITUACAO, DESCRICAO, ...proprios],
    async () => {
      lido = id ? (await vestorin.operacionalDetalharModulo(tipo, id)).registro : undefined;
      return lido && valoresDe(lido);
    },
    async () => (lido ? (await lerAutoria())(lido.atualizadoEm, lido.atualizadoPor) : ''),
  );
  // The server may take its time: whoever presses again has one form, not two, and whoever goes on has none.
  const espera = aindaAqui();
  // Only managers see the others.
  const daEquipe = MODULOS[tipo] !== 'gestor';
  const comeca = daEquipe && (id || modelo.processoId || modelo.numeroCNJ);
  const [lidos, nomes, processos] = await Promise.all([
    guardado.abrir(),
    nomesDaEquipe(),
    comeca ? lerProcessos() : () => undefined,
  ]);
  if (!espera()) return;
  const proposto = semNumeroRestrito(tipo, modelo, processos);
  const atual = lidos ?? { situacao: 'ativo', ...proposto };
  const ajuda = acharRestrito(processos, atual) && 'O processo é restrito, mas toda a equipe lê isto.';
  const doModulo = proprios.map((campo) => (campo.chave === 'responsavel' ? { ...campo, sugestoes: nomes } : campo));
  const situacoes = moduloNaTela(tipo).situacoes?.map(([, nome]) => nome);
  const { campos, iniciais } = comDatas(
    [{ ...TITULO, ajuda }, { ...SITUACAO, sugestoes: situacoes }, DESCRICAO, ...doModulo],
    {
      ...atual,
      numeroCNJ: formatarCNJ(atual.numeroCNJ ?? ''),
      situacao: situacaoDe(tipo, { situacao: atual.situacao ?? '' }),
    },
  );
  // What was stored before it was checked holds nobody up.
  const conferir = (chave: string) => (numero: string) =>
    numero === (iniciais[chave] ?? '') ? '' : erroDeNumero(numero);
  /** The question that was closed without an answer is asked again. */
  let semResposta: Disputa | undefined;
  const { numeroCNJ } = abrirFormulario(
    titulos[id ? 'edicao' : 'novo'],
    campos,
    'Salvar',
    async (escritos, mudados, chave) => {
      const comSituacao = (valores: Valores): Valores =>
        'situacao' in valores ? { ...valores, situacao: situacaoEscrita(tipo, valores.situacao) } : valores;
      const juntar = () => guardado.juntar({ ...proposto, ...comSituacao(escritos) }, comSituacao(mudados));
      let aParte = false;
      async function perguntar(erro: unknown): ReturnType<typeof juntar> {
        if (!(erro as Partial<Disputa>).disputados?.includes('texto')) throw erro;
        semResposta = erro as Disputa;
        aParte = await guardarAParte(semResposta);
        semResposta = undefined;
        // The colleague may have saved once more while this one was asked; beside his text that changes nothing.
        return juntar().catch(aParte ? juntar : perguntar);
      }
      const juntos = await (semResposta ? Promise.reject(semResposta) : juntar()).catch(perguntar);
      const { titulo: comum = '', situacao = '', descricao = '', ...juntado } = juntos;
      const [inicio, fim] = [juntado.inicio, juntado.fim].map(lerMomento);
      if (('inicio' in mudados || 'fim' in mudados) && inicio && fim && fim < inicio.slice(0, fim.length)) {
        throw new Error('O término vem depois do início.');
      }
      const titulo = aParte ? `${comum.slice(0, 120)} (texto de ${sessao.atual.usuario?.nome})`.slice(0, 180) : comum;
      const processos = daEquipe ? await exigirProcessos() : () => undefined;
      const numero = NUMEROS.find((chave) => chave in mudados);
      const {
        nota = '',
        responsavel,
        ...vinculo
      } = numero ? acharProcesso(processos, mudados[numero], iniciais[numero]) : {};
      // Whoever answers for the lawsuit does what is entered for it, unless somebody else is named: what is nobody's is on
      // nobody's list.
      const seu = numero === 'numeroCNJ' && 'responsavel' in juntado && !juntado.responsavel && responsavel;
      const completos = { ...juntado, ...vinculo, ...(seu && { responsavel: seu }) };
      const dados = semNumeroRestrito(tipo, completos, processos);
      await confirmarLeitores(processos, { ...dados, titulo, descricao }, ajuda ? atual : {});
      const item = { titulo, descricao, situacao, dados };
      const { registro } =
        id && !aParte
          ? await vestorin.operacionalAtualizarModulo(tipo, id, item)
          : await vestorin.operacionalCriarModulo(tipo, item, chave);
      return async () => {
        const salvo = registro.id ?? '';
        await aoSalvar(salvo);
        irAoRegistro(salvo);
        const comData = !id || ['vencimento', 'inicio', 'fim'].some((chave) => chave in mudados);
        const passado = tipo === 'agenda' ? 'em data que já passou' : undefined;
        const dito = dizerSalvo('Salvo', { id: salvo, dia: comData ? diaDe(tipo, item) : undefined, passado });
        // A draft is found by itself.
        toast(`${dito}${seu ? ` Responsável: ${seu}.` : ''}${tipo === 'minutas' ? '' : nota}`);
      };
    },
    iniciais,
    Object.fromEntries(NUMEROS.map((chave) => [chave, conferir(chave)])),
  );
  if (numeroCNJ) ligarCampoCNJ(numeroCNJ as HTMLInputElement);
}
