import type { TipoDeItem } from '../../../shared/server/itens-modulares.js';
import type { RegistroEscritorio } from '../../../shared/server/registros.js';
import { somenteDigitos } from '../../../shared/texto.js';
import { btn, el } from '../../base/elementos.js';
import { plural } from '../../base/formatos.js';
import { toast } from '../../base/mensagens.js';
import { pagina } from '../moldura.js';
import { navegar } from '../navegacao.js';
import type { ChaveDoServidor } from '../paginas.js';
import { dadosDe } from './campos-do-registro.js';
import { lerRegistros } from './ler-registros.js';

/** What may belong to a lawsuit and has an access of its own, the page where it stands, and the words for it. */
const ITENS: readonly (readonly [tipo: TipoDeItem, onde: ChaveDoServidor, um: string, varios: string])[] = [
  ['agenda', 'agenda', 'compromisso', 'compromissos'],
  ['prazos', 'prazos', 'prazo', 'prazos'],
  ['tarefas', 'prazos', 'tarefa', 'tarefas'],
  ['minutas', 'minutas', 'minuta', 'minutas'],
  ['publicacoes', 'publicacoes', 'publicação', 'publicações'],
];

/** A lawsuit that was hidden from the office leaves its papers and dates in sight: whoever hid it has to know. */
export async function avisarDoQueFicaAVista(processo: Pick<RegistroEscritorio, 'id'>, cnj = ''): Promise<void> {
  const numero = somenteDigitos(cnj);
  const dele = (outro: unknown) => numero !== '' && somenteDigitos(outro) === numero;
  const [documentos, ...listas] = await Promise.all([
    lerRegistros('documentos'),
    ...ITENS.map(([tipo]) => vestorin.operacionalListarModulo(tipo)),
  ]);
  const achados = ITENS.map(([, onde, um, varios], i) => {
    const quantos = listas[i]!.registros.filter(
      ({ visibilidade, dados }) =>
        visibilidade === 'escritorio' &&
        (dados.processoId === processo.id || dele(dados.numeroCNJ) || dele(dados.processo)),
    ).length;
    return { onde, quantos, nome: plural(quantos, um, varios) };
  });
  const abertos = documentos.filter(
    (um) => um.visibilidade === 'escritorio' && dele(dadosDe('documentos', um).processoCNJ),
  ).length;
  const aVista = [
    { onde: 'documentos' as const, quantos: abertos, nome: plural(abertos, 'documento', 'documentos') },
    ...achados,
  ].filter(({ quantos }) => quantos);
  if (!aVista.length) return;
  const nomes = new Intl.ListFormat('pt-BR').format(aVista.map(({ nome }) => nome));
  const continua = aVista.length === 1 && aVista[0]!.quantos === 1 ? 'continua' : 'continuam';
  const caminhos = el('span', undefined, 'botoes');
  for (const onde of new Set(aVista.map(({ onde }) => onde))) {
    caminhos.append(btn(pagina(onde).rotulo, () => navegar(onde)));
  }
  toast(`Processo restrito, mas ${nomes} dele ${continua} à vista da equipe.`, true, caminhos);
}
