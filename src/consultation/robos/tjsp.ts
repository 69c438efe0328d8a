import type { MotivoDaFonte } from '../../shared/research/motivos.js';
import { partesEMovimentacoes } from '../../shared/research/pesquisa.js';
import type { DestinoConsulta } from '../../shared/research/tribunais.js';
import { capturaDeHtml } from '../leitura/captura.js';
import { interpretar } from '../leitura/leitor-esaj.js';
import type { ErroDeLeitura, Motivo } from '../leitura/recusas.js';
import type { Identificar, Leitura } from '../leitura/resposta-da-leitura.js';
import { type AguardarVez, baixar } from './baixar.js';
import { indisponivel, parar } from './falhas.js';

export interface Meios {
  aguardarVez: AguardarVez;
  identificar: Identificar;
  /** Where the catalogue opens a court's search. */
  enderecoConsulta: (busca: { sigla: string; valor: string; sistema: string }) => Pick<DestinoConsulta, 'url'>;
}

const FONTE = 'TJSP — consulta pública (e-SAJ)';

/** What only a person can go on with. */
const PEDIU_VERIFICACAO =
  'O e-SAJ pediu verificação (CAPTCHA/login). Use “Atualizar pelo tribunal (e-SAJ)” no processo para resolver e ler a tela.';
const PARADAS: Readonly<Partial<Record<Motivo, readonly [mensagem: string, motivo?: MotivoDaFonte]>>> = {
  captcha: [PEDIU_VERIFICACAO, 'verificacao'],
  login: [PEDIU_VERIFICACAO, 'login'],
  sigilo: ['O processo está em segredo de justiça no e-SAJ (pede senha).', 'segredo'],
  outro_processo: ['O e-SAJ abriu outro processo para este número. Confira pela consulta pública.'],
};

const NAO_ABRIU =
  'Não foi possível abrir o processo na consulta pública do TJSP. Use “Atualizar pelo tribunal (e-SAJ)” no processo.';
const SEM_PROCESSO =
  'A consulta pública do TJSP não mostrou a tela do processo. Use “Atualizar pelo tribunal (e-SAJ)” no processo.';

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
      const { motivo } = erro as ErroDeLeitura;
      if (!motivo) throw erro;
      if (motivo === 'nao_encontrado') return vazia('Processo não localizado na consulta pública do TJSP.');
      if (PARADAS[motivo]) throw parar(portal, ...PARADAS[motivo]);
      return undefined;
    }
  };

  let html = await abrir(busca);
  let leitura = ler(html);
  if (!leitura) {
    const link = capturaDeHtml(html).elementos.find(({ atributos }) => atributos.href?.startsWith('/cpopg/show.do?'));
    if (!link) throw parar(portal, NAO_ABRIU);
    html = await abrir(link.atributos.href!);
    leitura = ler(html);
    if (!leitura) throw parar(portal, SEM_PROCESSO);
  }
  if (!leitura.itens.length) return leitura;

  const codigo = leitura.itens[0]!.movimentos?.length ? undefined : codigoNaPagina(html);
  if (codigo) {
    const endereco = new URL(`/cpopg/carregarMovimentacoesAjax.do?processo.codigo=${codigo}`, busca).href;
    // Without them the lawsuit is still worth telling.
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
      `${partesEMovimentacoes(item.partes?.length ?? 0, item.quantidadeMovimentos!)}${situacao}.`,
  };
}
