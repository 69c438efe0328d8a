import { formatarCNJ } from '../../shared/cnj.js';
import { plural } from '../../shared/escrita.js';
import { falhaPor } from '../../shared/research/motivos.js';
import {
  FONTE_DATAJUD,
  FONTE_DJEN,
  FONTE_DO_BANCO,
  FONTE_MNI,
  FONTE_ROBO,
  type IdentificadorClassificado,
  type ItemPesquisa,
  type PedidoPesquisa,
  type TipoDeConsulta,
} from '../../shared/research/pesquisa.js';
import { aceitaCNJ, type IdDoPiloto, PILOTOS } from '../fontes/pilotos.js';
import type { PublicacoesDJEN } from '../fontes/publicacoes.js';
import { linkDoTribunal } from './consulta-manual.js';
import { consultarEstatistica } from './estatistica.js';
import type { Opcoes } from './opcoes.js';
import { comoFalha, type DadosDaLinha, type Quadro, type Resposta } from './quadro.js';

/** One running search. */
export interface Pesquisa {
  consulta: IdentificadorClassificado;
  pedido: PedidoPesquisa;
  opcoes: Opcoes;
  quadro: Quadro;
  /** Starts a source. A running one may start others. */
  iniciar(nome: string, tarefa: () => Promise<Resposta>, dados?: DadosDaLinha): void;
}

/** The sources that know one lawsuit by its number. */
function doProcesso(pesquisa: Pesquisa): void {
  const { consulta, pedido, opcoes, quadro, iniciar } = pesquisa;
  const { consultaMNI, consultaRobo } = opcoes;
  const numero = consulta.valor;
  if (consultaMNI && opcoes.temAcessoMNI?.(numero) !== false) {
    iniciar(FONTE_MNI, () => consultaMNI(numero));
  }
  if (consultaRobo && opcoes.temRobo?.(numero) !== false) {
    const tarefa = async () => {
      // A first part is shown while the rest is still being read, and gives way to the whole.
      let parciais: ItemPesquisa[] = [];
      const aoParcial = ({ itens }: Resposta) => {
        quadro.retirar(parciais);
        parciais = quadro.juntar(itens);
        quadro.retratar();
      };
      const leitura = await consultaRobo(numero, { forcar: pedido.forcar === true, aoParcial });
      quadro.retirar(parciais);
      return leitura;
    };
    iniciar(FONTE_ROBO, tarefa, linkDoTribunal(opcoes, numero));
  }
  if (opcoes.labHabilitado()) iniciar(FONTE_DATAJUD, () => consultarEstatistica(quadro, opcoes, FONTE_DATAJUD, numero));
  else {
    quadro.anotar(FONTE_DATAJUD, 'não habilitada', 'O DataJud está desligado neste servidor.');
  }
  const copia = opcoes.consultaBanco?.(numero);
  if (copia) {
    quadro.juntar([copia]);
    quadro.anotar(FONTE_DO_BANCO, 'consultada', copia.aviso || 'Dados de uma pesquisa anterior.', {
      deHoje: false,
      guardadoEm: copia.atualizadoEm,
    });
  }
}

/** The gazette's textual searches count no further. */
const MAXIMO_DO_DIARIO = 10_000;

/** What was read counts, whomever it names. The gazette may call its count what stands on the last page that was read. */
function comParcial(publicacoes: PublicacoesDJEN): Resposta {
  const { completo, total, itens, deOutros = 0 } = publicacoes;
  if (completo) return publicacoes;
  const lidos = itens.length + deOutros;
  const contado = total > lidos && { total, ouMais: total >= MAXIMO_DO_DIARIO };
  return { ...publicacoes, parcial: { de: 'publicações', lidos, ...contado } };
}

/** What the national gazette published, under the name of its line. */
function noDiario(
  { pedido, opcoes, quadro, iniciar }: Pesquisa,
  nome: string,
  consulta: Pick<IdentificadorClassificado, 'tipo' | 'valor'>,
): void {
  const dias = Number.isInteger(pedido.dias) ? pedido.dias : undefined;
  const aoAguardar = (ms: number) =>
    quadro.esperar(nome, `a fonte aceita poucas consultas por minuto; a próxima começa em ${Math.ceil(ms / 1000)} s`);
  iniciar(nome, async () => {
    const lidas = await opcoes.consultaDJENImpl(consulta, { agora: new Date(opcoes.agora()), dias, aoAguardar });
    if (lidas.falha && consulta.tipo === 'cnj') {
      // Shown as far as it goes, and no answer about the lawsuit: what is still missing isn't known.
      quadro.juntar(lidas.itens);
      throw lidas.falha;
    }
    if (lidas.falha) quadro.anotar(`${nome} — parte das páginas`, ...comoFalha(lidas.falha));
    return comParcial(lidas);
  });
}

/** The courts know companies by digits alone: nobody needs to be asked for one with letters. */
const temLetras = ({ tipo, valor }: IdentificadorClassificado): boolean => tipo === 'cnpj' && /[A-Z]/.test(valor);

function exigirDigitos(consulta: IdentificadorClassificado): void {
  if (temLetras(consulta)) throw falhaPor('nao_aceita', 'Esta fonte ainda não aceita CNPJ com letras.');
}

/** The courts that publish a service for programs. */
function nosPilotos({ consulta, opcoes, iniciar }: Pesquisa): void {
  const { tipo, valor } = consulta;
  for (const id of Object.keys(PILOTOS) as IdDoPiloto[]) {
    const { nome, tipos, documentacao } = PILOTOS[id];
    if (!(tipos as readonly TipoDeConsulta[]).includes(tipo) || (tipo === 'cnj' && !aceitaCNJ(id, valor))) continue;
    iniciar(nome, async () => {
      exigirDigitos(consulta);
      const consentimento = { consentiuConsultaExterna: true, consultarTribunaisAbertos: true };
      const { itens } = await opcoes.consultaTribunal(id, { tipo, valor, ...consentimento });
      return {
        itens: itens.map(({ numero, classe, situacao, orgao }) => ({
          tipo: 'processo',
          numero,
          titulo: `Processo ${formatarCNJ(numero)}`,
          descricao: [classe, situacao, orgao].filter(Boolean).join(' · ').slice(0, 360),
          data: '',
          fonte: nome,
          url: documentacao,
          tribunal: id.toUpperCase(),
          classe,
          orgao,
        })),
      };
    });
  }
}

/** The company's record, and then what the gazette published under its name. */
function noCadastro(pesquisa: Pesquisa): void {
  const { consulta, pedido, opcoes, quadro, iniciar } = pesquisa;
  iniciar('Cadastro CNPJ', async () => {
    const { dados, fontes } = await opcoes.consultaCNPJ(consulta.valor);
    if (!dados && fontes.every(({ estado }) => estado === 'sem resultado')) {
      return { detalhe: 'Nenhuma base de cadastro conhece este CNPJ' };
    }
    if (!dados) {
      const estados = fontes.map(({ nome, estado }) => `${nome} ${estado}`).join(', ');
      throw new Error(`Nenhuma fonte de cadastro respondeu: ${estados}`);
    }
    quadro.cadastro = { ...dados, tipo: 'cnpj', cnpj: consulta.valor };
    const { razaoSocial, situacao, fonte } = dados;
    if (pedido.aprofundar !== false && razaoSocial) {
      noDiario(pesquisa, 'DJEN/CNJ — razão social como parte', { tipo: 'nome', valor: razaoSocial });
    }
    return { detalhe: `${razaoSocial} · ${situacao || 'situação não informada'} · fonte ${fonte}` };
  });
}

/** The chosen courts are searched one after another: each may open a window that asks the user for something. */
async function nosTribunaisEscolhidos({ consulta, opcoes, quadro }: Pesquisa, siglas: readonly string[]) {
  const { buscaTribunal } = opcoes;
  const tipo = consulta.tipo === 'nome' ? 'nome' : 'documento';
  for (const sigla of siglas) {
    const busca = { sigla, tipo, valor: consulta.valor } as const;
    const dados = { tribunal: sigla, url: '', busca: temLetras(consulta) ? undefined : busca };
    const nome = `Tribunal — ${sigla} (busca)`;
    const tarefa = async (): Promise<Resposta> => {
      exigirDigitos(consulta);
      const resposta = await buscaTribunal?.(busca);
      if (!resposta || 'cancelado' in resposta)
        throw falhaPor('fechada', 'A janela do tribunal foi fechada antes do fim.');
      const { falha, parcial } = resposta;
      if (falha) {
        const [estado, detalhe, fatos] = comoFalha(Object.assign(new Error(falha.mensagem), falha), dados);
        quadro.anotar(`${nome} — parte do site`, estado, detalhe, { ...fatos, emParte: true });
      }
      const tribunal = resposta.sigla || sigla;
      const itens = resposta.resultados
        .filter(({ numero }) => /^\d{20}$/.test(numero))
        .map(
          ({ numero, resumo, data = '' }): ItemPesquisa => ({
            tipo: 'processo',
            numero,
            tribunal,
            fonte: `${tribunal} — consulta pública`,
            titulo: `Processo ${formatarCNJ(numero)}`,
            descricao: resumo.slice(0, 360),
            classe: resumo.slice(0, 160),
            data,
            oficial: true,
            movimentos: [],
          }),
        );
      return { itens, parcial, detalhe: `${plural(itens.length, 'processo', 'processos')} na consulta pública` };
    };
    await quadro.executar(nome, tarefa, dados);
  }
}

/** Starts every source that can answer this kind of search, all at once. Answers what is to be waited for besides. */
export function iniciarFontes(pesquisa: Pesquisa, siglas: readonly string[]): Promise<void> {
  const { consulta, opcoes } = pesquisa;
  const { tipo } = consulta;
  if (tipo === 'cnj') doProcesso(pesquisa);
  if (tipo === 'cnj' || tipo === 'oab' || tipo === 'nome') {
    noDiario(pesquisa, FONTE_DJEN, consulta);
  }
  nosPilotos(pesquisa);
  if (tipo === 'cnpj') noCadastro(pesquisa);
  const escolhiveis = tipo === 'nome' || tipo === 'cpf' || tipo === 'cnpj';
  return escolhiveis && opcoes.buscaTribunal ? nosTribunaisEscolhidos(pesquisa, siglas) : Promise.resolve();
}
