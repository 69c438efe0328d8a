import { formatarCNJ } from '../../../shared/cnj.js';
import { type AlertaDjen, doDiario } from '../../../shared/consultation/monitoramento.js';
import { somenteDigitos } from '../../../shared/texto.js';
import { confirmar } from '../../base/dialogo.js';
import { btn, card, el } from '../../base/elementos.js';
import { plural } from '../../base/formatos.js';
import { ocuparLinha, semEsperar } from '../../base/listas-em-uso.js';
import { tentar, toast } from '../../base/mensagens.js';
import { processoDoNumero } from '../../panel/consultas.js';
import { contarPublicacoes } from '../../panel/moldura.js';
import { dia, juntar } from '../textos.js';
import { marcarLidos } from './novidades-vistas.js';

const NAO_LIDOS_MOSTRADOS = 30;
const LIDOS_MOSTRADOS = 60;

/** The whole box: what nobody has read yet, and what was read. */
export interface Alertas {
  naoLidos: readonly AlertaDjen[];
  lidos: readonly AlertaDjen[];
}

export async function lerAlertas(): Promise<Alertas> {
  const [naoLidos, lidos] = await Promise.all([
    vestorin.alertasListar({ apenasNaoLidos: true }),
    vestorin.alertasListar({ apenasLidos: true }),
  ]);
  contarPublicacoes(naoLidos);
  return { naoLidos, lidos };
}

/** The number of a lawsuit as people write it; anything else that a source calls one stays as it is. */
export const numeroDoProcesso = (numero: string): string =>
  numero.replace(/\D/g, '').length === 20 ? formatarCNJ(numero) : numero;

/** Whoever was interrupted, or pressed the wrong row, takes it back. */
export const rotuloDaLeitura = (lido: boolean): string => (lido ? 'Marcar como não lida' : 'Marcar como lida');

interface AcoesDoAlerta {
  verProcesso(numero: string): unknown;
  /** Draws afresh once something was marked as read. */
  aoMudar(): unknown;
}

export function linhaDeAlerta(alerta: AlertaDjen, acoes?: AcoesDoAlerta): HTMLElement {
  const { id, data, tipo, processo, orgao, origem, lido } = alerta;
  const linha = el('li', undefined, lido ? '' : 'nova');
  linha.dataset.id = id;
  const texto = el('span');
  // A lawsuit that is followed by its own number needs no word on who found it.
  const porOutro = doDiario(alerta) && somenteDigitos(origem) !== somenteDigitos(processo);
  const quem = origem && porOutro ? `encontrado por: ${origem}` : '';
  texto.append(
    el('b', juntar([dia(data), tipo || 'Publicação'])),
    el(
      'small',
      juntar([processoDoNumero(processo)?.cliente, `Processo ${numeroDoProcesso(processo) || '—'}`, orgao, quem]),
    ),
  );
  linha.append(texto);
  if (!acoes) return linha;
  const botoes = el('span', undefined, 'botoes');
  if (processo) botoes.append(btn('Ver processo', () => acoes.verProcesso(processo)));
  const marcar = () => marcarLidos([alerta], !lido).finally(() => acoes.aoMudar());
  botoes.append(btn(rotuloDaLeitura(lido), () => tentar(() => ocuparLinha(linha, marcar))));
  linha.append(botoes);
  return linha;
}

/** The first so many of them, and the way to the others. */
export function listaDeAlertas(alertas: readonly AlertaDjen[], mostrados: number, acoes?: AcoesDoAlerta): HTMLElement {
  const lista = el('ul', undefined, 'alertas');
  lista.dataset.lista = '';
  const desenhar = (ate: number) => {
    lista.replaceChildren(...alertas.slice(0, ate).map((alerta) => linhaDeAlerta(alerta, acoes)));
    if (alertas.length <= ate) return;
    const resto = el('li');
    resto.append(btn(`Mostrar mais (${alertas.length - ate})`, () => desenhar(ate * 2)));
    lista.append(resto);
  };
  desenhar(mostrados);
  return lista;
}

/** What nobody has read yet, and below it, folded away, what was read. */
export function caixaDeAlertas({ naoLidos, lidos }: Alertas, acoes: AcoesDoAlerta): HTMLElement {
  const marcar = (lidas: boolean) => marcarLidos(naoLidos, lidas).then(() => acoes.aoMudar());
  const desfazer = btn('Desfazer', () => tentar(() => semEsperar(() => marcar(false))));
  const todas = btn('Marcar todas como lidas', () =>
    tentar(async () => {
      const quantas = plural(naoLidos.length, 'novidade', 'novidades');
      const lidas = naoLidos.length > 1 ? 'lidas' : 'lida';
      if (!(await confirmar(`Marcar ${quantas} como ${lidas}?`, 'Marcar'))) return;
      await marcar(true);
      toast(`${quantas} ${naoLidos.length > 1 ? 'marcadas' : 'marcada'} como ${lidas}.`, false, desfazer);
    }),
  );
  const titulo = naoLidos.length ? plural(naoLidos.length, 'novidade não lida', 'novidades não lidas') : 'Novidades';
  const caixa = card(titulo, ...(naoLidos.length ? [todas] : []));
  caixa.append(el('p', 'Confira sempre na fonte oficial.', 'dica'));
  if (naoLidos.length) caixa.append(listaDeAlertas(naoLidos, NAO_LIDOS_MOSTRADOS, acoes));
  if (lidos.length) {
    const vistas = el('details', undefined, 'recolhivel');
    vistas.append(el('summary', `Novidades lidas (${lidos.length})`), listaDeAlertas(lidos, LIDOS_MOSTRADOS, acoes));
    caixa.append(vistas);
  }
  return caixa;
}
