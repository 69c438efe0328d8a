import { agoraIso } from '../../shared/datas.js';
import { comPonto, nomeDoPeriodo, plural } from '../../shared/escrita.js';
import { motivoDe } from '../../shared/research/motivos.js';
import type {
  EstadoFonte,
  IdentificadorClassificado,
  ItemPesquisa,
  ListaParcial,
  ProgressoPesquisa,
  ResultadoPesquisa,
  SituacaoDaFonte,
} from '../../shared/research/pesquisa.js';
import { mensagemDe } from '../../shared/texto.js';
import { agrupar, consolidarProcessos, limitar } from './achados.js';

/** What a source answers: findings, and how it wants to be spoken of. */
export interface Resposta {
  itens?: readonly ItemPesquisa[];
  detalhe?: string;
  /** How many the source says that it has. */
  total?: number;
  /** How many more it sent that name somebody else. */
  deOutros?: number;
  periodo?: { inicio: string; fim: string } | null;
  parcial?: ListaParcial;
  semMovimentos?: true;
  falta?: EstadoFonte['falta'];
  /** Kept from earlier, because the source fails now, and since when. */
  deHoje?: false;
  guardadoEm?: string;
  erro?: string;
}

/** What is known of a source's line before the source has answered. */
export type DadosDaLinha = Pick<EstadoFonte, 'tribunal' | 'url' | 'numero' | 'busca'>;

function detalheDe({ itens = [], detalhe, total = 0, deOutros, periodo }: Resposta): string {
  if (detalhe) return detalhe;
  const outros = deOutros ? ` · ${plural(deOutros, 'publicação', 'publicações')} com outros nomes` : '';
  const parcial = total > itens.length ? ` de ${total} informados pela fonte (lista parcial)` : '';
  const quando = periodo ? ` · período ${nomeDoPeriodo(periodo)}` : '';
  return `${plural(itens.length, 'registro', 'registros')}${parcial}${outros}${quando}`;
}

/** The line of a source that gave no answer. One without its key hasn't failed: nobody could ask it. */
export function comoFalha(erro: unknown, dados: DadosDaLinha = {}): [SituacaoDaFonte, string, Partial<EstadoFonte>] {
  const mensagem = mensagemDe(erro).slice(0, 300) || 'fonte indisponível';
  const motivo = motivoDe(erro);
  if (motivo === 'sem_chave') return ['não habilitada', mensagem, { motivo }];
  return ['falha', `A consulta não pôde ser concluída: ${mensagem}`, { ...dados, erro: mensagem, motivo }];
}

/** The state of one search while it runs: what was found, and how each source is doing. */
export function abrirQuadro(
  { tipo, exibicao }: IdentificadorClassificado,
  aoProgredir?: (progresso: ProgressoPesquisa) => void,
) {
  let achados: ItemPesquisa[] = [];
  const linhas: EstadoFonte[] = [];
  /** The sources in the order in which they started; their lines stand in it. */
  const iniciadas: string[] = [];
  const pendentes = new Map<string, { detalhe: string; desde: number; emPausa: boolean }>();

  const lugarDe = ({ nome }: EstadoFonte): number => {
    const lugar = iniciadas.indexOf(nome);
    return lugar < 0 ? iniciadas.length : lugar;
  };

  function anotar(nome: string, estado: SituacaoDaFonte, detalhe: string, mais: Partial<EstadoFonte> = {}): void {
    linhas.push({ nome, estado, conferidoEm: agoraIso(), detalhe: detalhe.slice(0, 400), ...mais });
    linhas.sort((a, b) => lugarDe(a) - lugarDe(b));
  }

  const quadro = {
    cadastro: null as ResultadoPesquisa['cadastro'],
    achados: (): readonly ItemPesquisa[] => achados,
    linhas: (): readonly EstadoFonte[] => linhas,
    /** A line about something that no running source tells. */
    anotar,

    /** The lawsuits found so far, in the order in which they first appeared. */
    numeros: (): string[] => [
      ...new Set(achados.map(({ numero = '' }) => numero).filter((numero) => /^\d{20}$/.test(numero))),
    ],

    /** Answers the findings as they were added, to be taken back. */
    juntar(itens: readonly ItemPesquisa[] = []): ItemPesquisa[] {
      const consultadoEm = agoraIso();
      const datados = itens.map((item) => (item.consultadoEm ? { ...item } : { ...item, consultadoEm }));
      achados.push(...datados);
      return datados;
    },
    retirar(itens: readonly ItemPesquisa[]): void {
      if (itens.length) achados = achados.filter((item) => !itens.includes(item));
    },

    /** Tells the listener where the search stands. Its failures are its own. */
    retratar(): void {
      if (!aoProgredir) return;
      const correndo = Array.from(
        pendentes,
        ([nome, pendente]): EstadoFonte => ({ nome, estado: 'em andamento', ...pendente }),
      );
      const fontes = [...linhas, ...correndo];
      const todos = agrupar(achados);
      const [itens, processos] = [limitar(todos), consolidarProcessos(todos)];
      try {
        aoProgredir({ tipo, identificador: exibicao, fontes, itens, processos, cadastro: quadro.cadastro });
      } catch {}
    },

    /** Marks a source as running. What it answers ends it, with its line. */
    iniciar(nome: string): (estado: SituacaoDaFonte, detalhe: string, mais?: Partial<EstadoFonte>) => void {
      if (!iniciadas.includes(nome)) iniciadas.push(nome);
      const desde = Date.now();
      const inicio = performance.now();
      pendentes.set(nome, { detalhe: 'consultando…', desde, emPausa: false });
      quadro.retratar();
      return (estado, detalhe, mais) => {
        anotar(nome, estado, detalhe, { duracaoMs: Math.round(performance.now() - inicio), ...mais });
        pendentes.delete(nome);
        quadro.retratar();
      };
    },
    /** A running source waits, since it was asked to. */
    esperar(nome: string, detalhe: string): void {
      const desde = pendentes.get(nome)?.desde ?? Date.now();
      pendentes.set(nome, { detalhe, desde, emPausa: true });
      quadro.retratar();
    },

    /** Runs one source to its end. Its failure becomes its line, never the search's. */
    async executar(nome: string, tarefa: () => Promise<Resposta>, dados: DadosDaLinha = {}): Promise<void> {
      const terminar = quadro.iniciar(nome);
      try {
        const resposta = await tarefa();
        quadro.juntar(resposta.itens);
        const { deHoje, guardadoEm, erro, parcial, deOutros, semMovimentos, falta } = resposta;
        const fatos = { tribunal: dados.tribunal, deHoje, guardadoEm, erro, parcial, deOutros, semMovimentos, falta };
        terminar('consultada', comPonto(detalheDe(resposta)), fatos);
      } catch (erro) {
        terminar(...comoFalha(erro, dados));
      }
    },
  };
  return quadro;
}

export type Quadro = ReturnType<typeof abrirQuadro>;
