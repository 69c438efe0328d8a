import { hoje } from '../../../shared/datas.js';
import { btn, el, selo } from '../../base/elementos.js';
import { ocuparLinha, semEsperar } from '../../base/listas-em-uso.js';
import { tentar, toast } from '../../base/mensagens.js';
import { criarPrazo } from '../../base/prazo.js';
import { type Afazer, comTexto, passaSozinho } from './afazeres.js';

export interface AcoesDoAfazer {
  /** Makes an item of the office out of a copy. */
  cadastrar?(afazer: Afazer): unknown;
  /** Brings in what came of an action. */
  depois(): unknown;
}

interface Forma {
  /** Who does it and what kind it is stand below its name, where a list is narrow. */
  estreita?: boolean;
}

export function desenharAfazer(
  afazer: Afazer,
  { cadastrar, depois }: AcoesDoAfazer,
  { estreita }: Forma = {},
): HTMLLIElement {
  const {
    id,
    especie,
    tipo = especie,
    titulo,
    processo,
    sobre: dizeres,
    situacao,
    quando,
    escrito,
    responsavel,
    etapa,
    copia,
    mudar,
    semPergunta,
  } = afazer;
  const sobre = comTexto(situacao, ...dizeres);
  const linha = el('li');
  linha.dataset.id = id;
  const [dia = '', hora] = quando.split('T');
  const aberto = etapa !== 'feito' && (!passaSozinho(afazer) || dia >= hoje());
  const data = dia ? criarPrazo(dia, aberto, hora) : el('span', escrito || 'sem data', 'dica');

  const abrir = btn('', () => undefined);
  abrir.className = 'principal';
  abrir.setAttribute('role', 'link');
  abrir.append(el('b', titulo));
  const texto = el('div');
  const assunto = el('small');
  // Most of it are tasks: only what isn't says so.
  const deQue = [processo, especie === 'Tarefa' ? '' : tipo, responsavel, ...sobre];
  const detalhes = estreita ? deQue.filter((parte): parte is string => Boolean(parte)) : sobre;
  for (const [vez, parte] of detalhes.entries()) {
    // A lawsuit's number is one word.
    assunto.append(vez ? ' · ' : '', el('span', parte, /^\d{7}-/.test(parte) ? 'numero com-traco' : ''));
  }
  texto.append(abrir, assunto);

  const acoes = el('div', undefined, 'botoes');
  acoes.addEventListener('click', (evento) => evento.stopPropagation());
  const passar = (para: Afazer['etapa']) =>
    tentar(async () => {
      await ocuparLinha(linha, async () => {
        try {
          await mudar?.(para);
        } finally {
          // What a colleague has deleted, no news takes from the list.
          await depois();
        }
      });
      if (semPergunta && para === 'feito')
        toast(
          `Concluído: ${titulo}`,
          false,
          btn('Desfazer', () => semEsperar(() => passar(etapa))),
        );
    });
  if (copia && cadastrar && etapa !== 'feito') acoes.append(btn('Cadastrar', () => cadastrar(afazer)));
  else if (mudar)
    acoes.append(etapa === 'feito' ? btn('Reabrir', () => passar('a_fazer')) : btn('Concluir', () => passar('feito')));
  linha.append(data, texto, ...(estreita ? [] : [el('span', responsavel || '—', 'nome-curto'), selo(tipo)]), acoes);
  // The link's own click arrives here too.
  linha.addEventListener('click', () => tentar(() => afazer.abrir().then(depois)));
  return linha;
}
