import { type MotivoDaFonte, motivoDe } from '../../shared/research/motivos.js';
import { partesEMovimentacoes } from '../../shared/research/pesquisa.js';
import type { DestinoConsulta } from '../../shared/research/tribunais.js';
import { capturaDeHtml } from '../leitura/captura.js';
import { interpretar } from '../leitura/leitor-esaj.js';
import { CAUSAS, type ErroDeLeitura, type Motivo } from '../leitura/recusas.js';
import type { Identificar, Leitura } from '../leitura/resposta-da-leitura.js';
import { type AguardarVez, baixar } from './baixar.js';
import { indisponivel, parar } from './falhas.js';

export interface Meios {
  aguardarVez: AguardarVez;
  identificar: Identificar;
  /** Where the catalogue opens a court's search. */
  enderecoConsulta: (busca: { sigla: string; valor: string; sistema: string }) => Pick<DestinoConsulta, 'url'>;
}

/** How often to ask, when the court takes a question for one of two at once. The pace between them is the robots' own. */
const TENTATIVAS = 3;

const FONTE = 'TJSP — consulta pública (e-SAJ)';

/** What only a person can go on with: who reads it may sit before an office server, which opens no court's page. */
const PEDIU_VERIFICACAO = 'O e-SAJ pediu verificação ou login. Confira no site do tribunal.';
const PARADAS: Readonly<Partial<Record<Motivo, string>>> = {
  captcha: PEDIU_VERIFICACAO,
  login: PEDIU_VERIFICACAO,
  sigilo: 'O processo está em segredo de justiça.',
  outro_processo: 'O e-SAJ abriu outro processo. Confira no site do tribunal.',
};
/** What the court itself says. */
const RECUSAS: readonly (MotivoDaFonte | undefined)[] = ['limite', 'muitos', 'indisponivel', 'recusada'];

const NAO_ABRIU = 'O e-SAJ não abriu o processo. Confira no site do tribunal.';
const SEM_PROCESSO = 'O e-SAJ não mostrou o processo. Confira no site do tribunal.';

const vazia = (detalhe: string): Leitura => ({ itens: [], processos: [], situacao: null, avisos: [], detalhe });

/** The court's own code of the lawsuit that a page shows. */
const codigoNaPagina = (html: string): string | undefined =>
  /processo\.codigo=(\w+)/i.exec(html)?.[1] ?? /name="processo\.codigo"[^>]{0,200}value="(\w+)"/i.exec(html)?.[1];

/** Reads a lawsuit in the public consultation of São Paulo's court. */
export async function tjsp(numero: string, { aguardarVez, identificar, enderecoConsulta }: Meios): Promise<Leitura> {
  const busca = enderecoConsulta({ sigla: 'TJSP', valor: numero, sistema: 'esaj' }).url;
  const portal = { tribunal: 'TJSP', url: new URL('/cpopg/open.do', busca).href };
  const abrir = (endereco: string) =>
    baixar(new URL(endereco, busca).href, { aguardarVez, seguir: true }).catch((causa) => {
      throw indisponivel(portal, causa);
    });

  /** Nothing for a page that isn't the lawsuit's: a list, a form. */
  const ler = (html: string): Leitura | undefined => {
    try {
      return interpretar(numero, capturaDeHtml(html), { identificar, sigla: 'TJSP' });
    } catch (erro) {
      const { motivo, message } = erro as ErroDeLeitura;
      if (!motivo) throw erro;
      if (motivo === 'nao_encontrado') return vazia('O TJSP não encontrou o processo.');
      const mensagem = PARADAS[motivo] ?? (RECUSAS.includes(CAUSAS[motivo]) ? message : '');
      if (mensagem) throw parar(portal, mensagem, CAUSAS[motivo]);
      return undefined;
    }
  };
  const abrirELer = async (endereco: string, vez = 1): Promise<[html: string, leitura?: Leitura]> => {
    const html = await abrir(endereco);
    try {
      return [html, ler(html)];
    } catch (erro) {
      if (motivoDe(erro) !== 'limite' || vez >= TENTATIVAS) throw erro;
      return abrirELer(endereco, vez + 1);
    }
  };

  let [html, leitura] = await abrirELer(busca);
  if (!leitura) {
    const link = capturaDeHtml(html).elementos.find(({ atributos }) => atributos.href?.startsWith('/cpopg/show.do?'));
    if (!link) throw parar(portal, NAO_ABRIU);
    [html, leitura] = await abrirELer(link.atributos.href!);
    if (!leitura) throw parar(portal, SEM_PROCESSO);
  }
  if (!leitura.itens.length) return leitura;

  const codigo = leitura.itens[0]!.movimentos?.length ? undefined : codigoNaPagina(html);
  if (codigo) {
    const endereco = new URL(`/cpopg/carregarMovimentacoesAjax.do?processo.codigo=${codigo}`, busca).href;
    // Without them the lawsuit is still worth telling, though nobody has checked what happened in it.
    const linhas = await baixar(endereco, { aguardarVez }).catch(() => '');
    leitura = ler(`<table id="tabelaTodasMovimentacoes">${linhas}</table>${html}`) ?? leitura;
  }

  const [item, [processo]] = [leitura.itens[0]!, leitura.processos];
  const situacao = item.situacao ? `; situação: ${item.situacao}` : '';
  return {
    ...leitura,
    itens: [{ ...item, fonte: FONTE, instancia: 'robo|tjsp' }],
    processos: [{ ...processo!, fontes: [FONTE] }],
    detalhe:
      `1 processo lido na consulta pública do TJSP, com ` +
      `${partesEMovimentacoes(item.partes?.length ?? 0, item.quantidadeMovimentos!)}${situacao}.` +
      (leitura.falta ? ` ${leitura.falta.motivo}` : ''),
  };
}
