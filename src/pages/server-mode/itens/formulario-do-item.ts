import { formatarCNJ } from '../../../shared/cnj.js';
import { encerrado, type ItemModular } from '../../../shared/server/itens-modulares.js';
import { semAcentos, somenteDigitos } from '../../../shared/texto.js';
import type { Campo } from '../../base/campos.js';
import { escolher } from '../../base/dialogo.js';
import { abrirFormulario } from '../../base/formulario.js';
import { toast } from '../../base/mensagens.js';
import { aindaAqui } from '../../base/saida.js';
import { dizerSalvo } from '../../base/salvo.js';
import { irAoRegistro } from '../../base/tabela.js';
import { erroDeCNJ, ligarCampoCNJ } from '../../lawsuit/campo-cnj.js';
import { lerAutoria, nomesDaEquipe } from '../autoria.js';
import { acompanharColegas, type Disputa } from '../edicao-simultanea.js';
import { dadosDe } from '../registros/campos-do-registro.js';
import { sessao } from '../sessao.js';
import { type ModuloNaTela, moduloNaTela, situacaoDe } from './campos-dos-itens.js';
import { lerMomento } from './datas-dos-itens.js';
import { lerProcessos, veProcessos } from './processos-do-escritorio.js';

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
 * What a number leads to that was typed or changed just now: the lawsuit that has it. The item follows it there, and isn't
 * on the page of the one before any more. One that had no number, or one that led nowhere, stays where it was until a
 * lawsuit has it.
 */
async function acharProcesso(
  numero: string,
  antes = '',
): Promise<{ processoId?: string; responsavel?: string | undefined; nota: string }> {
  const processos = await lerProcessos();
  const levava = veProcessos() ? processos(somenteDigitos(antes)) : antes;
  const semProcesso = levava ? { processoId: '' } : {};
  if (!numero || !veProcessos()) return { ...semProcesso, nota: '' };
  const processo = processos(somenteDigitos(numero));
  if (processo?.id) {
    return { processoId: processo.id, responsavel: dadosDe('processos', processo).responsavel, nota: '' };
  }
  return { ...semProcesso, nota: ` Nenhum processo que você vê tem o número ${numero}.` };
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
  /** What whoever gives it a title has to know. */
  ajuda?: string;
  aoSalvar(id: string): Promise<void>;
}

export async function formModulo(tipo: ModuloNaTela, { id, modelo = {}, ajuda, aoSalvar }: Formulario): Promise<void> {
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
  const [atual = { situacao: 'ativo', ...modelo }, nomes] = await Promise.all([guardado.abrir(), nomesDaEquipe()]);
  if (!espera()) return;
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
  const conferir = (chave: string) => (numero: string) => (numero === (iniciais[chave] ?? '') ? '' : erroDeCNJ(numero));
  /** The question that was closed without an answer is asked again. */
  let semResposta: Disputa | undefined;
  const { numeroCNJ } = abrirFormulario(
    titulos[id ? 'edicao' : 'novo'],
    campos,
    'Salvar',
    async (escritos, mudados, chave) => {
      const comSituacao = (valores: Valores): Valores =>
        'situacao' in valores ? { ...valores, situacao: situacaoEscrita(tipo, valores.situacao) } : valores;
      const juntar = () => guardado.juntar({ ...modelo, ...comSituacao(escritos) }, comSituacao(mudados));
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
      const { nota, responsavel, ...vinculo } =
        mudados.numeroCNJ === undefined
          ? { nota: '', responsavel: '' }
          : await acharProcesso(mudados.numeroCNJ, iniciais.numeroCNJ);
      // Whoever answers for the lawsuit does what is entered for it, unless somebody else is named: what is nobody's is on
      // nobody's list.
      const seu = 'responsavel' in juntado && !juntado.responsavel && responsavel;
      const dados = { ...juntado, ...vinculo, ...(seu && { responsavel: seu }) };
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
        toast(`${dito}${seu ? ` Responsável: ${seu}.` : ''}${nota}`);
      };
    },
    iniciais,
    Object.fromEntries(NUMEROS.map((chave) => [chave, conferir(chave)])),
  );
  if (numeroCNJ) ligarCampoCNJ(numeroCNJ as HTMLInputElement);
}
