import type { Ocupado, PassadaDjen, PassadaProcessos } from '../../../shared/consultation/monitoramento.js';
import { mensagemDe } from '../../../shared/texto.js';
import { plural } from '../../base/formatos.js';
import { toast } from '../../base/mensagens.js';
import { juntar } from '../textos.js';

const EM_ANDAMENTO = 'A conferência já está em andamento: as novidades aparecem aqui';

/** A pass takes a few; who reads "nothing new" must know of the others. */
const naFila = (quantos: number): string => (quantos > 0 ? `${plural(quantos, 'aguarda', 'aguardam')} a vez` : '');

const publicadas = (quantas: number) => quantas > 0 && plural(quantas, 'publicação nova', 'publicações novas');

function contarProcessos(passada: PassadaProcessos | Ocupado): string {
  if ('ocupado' in passada) return EM_ANDAMENTO;
  const { atualizados, novidades, publicacoes, falhas, pendentesRestantes } = passada;
  return juntar([
    atualizados && plural(atualizados, 'processo conferido', 'processos conferidos'),
    novidades && plural(novidades, 'movimentação nova', 'movimentações novas'),
    publicadas(publicacoes),
    falhas && `${falhas} sem resposta das fontes`,
    naFila(pendentesRestantes),
  ]);
}

/** `comPublicacoes` where the lawsuits have brought some: "none" beside them would deny it. */
function contarDjen(passada: PassadaDjen | Ocupado, comPublicacoes: boolean): string {
  if ('ocupado' in passada) return EM_ANDAMENTO;
  const { verificados, novos, falhas, pendentes } = passada;
  return juntar([
    verificados && 'DJEN conferido',
    verificados && (publicadas(novos) || (!comPublicacoes && 'sem publicações novas')),
    falhas && plural(falhas, 'falha no DJEN', 'falhas no DJEN'),
    // Those that failed stay due.
    naFila(pendentes - falhas),
  ]);
}

type Desfecho<P> = PromiseSettledResult<P | Ocupado>;

const falhouEm = (passada: Desfecho<{ falhas: number }>): boolean =>
  passada.status === 'rejected' || ('falhas' in passada.value && passada.value.falhas > 0);

/** What came of both passes, in one line; nothing when nothing was due. */
export function contarPassadas(banco: Desfecho<PassadaProcessos>, djen: Desfecho<PassadaDjen>): string {
  const doBanco = banco.status === 'fulfilled' ? banco.value : undefined;
  const comPublicacoes = doBanco !== undefined && 'publicacoes' in doBanco && doBanco.publicacoes > 0;
  const ditos = [
    doBanco && contarProcessos(doBanco),
    djen.status === 'fulfilled' && contarDjen(djen.value, comPublicacoes),
    ...[banco, djen].map(
      (passada) => passada.status === 'rejected' && (mensagemDe(passada.reason) || 'Não foi possível conferir.'),
    ),
  ];
  return juntar([...new Set(ditos)]);
}

/** One pass of both monitors now; what is said of it stays when a source was silent. */
export async function verificarMonitorados(): Promise<void> {
  const [banco, djen] = await Promise.allSettled([vestorin.bancoAtualizarAgora(), vestorin.alertasVerificarAgora()]);
  toast(contarPassadas(banco, djen) || 'Tudo já foi conferido há pouco.', [banco, djen].some(falhouEm));
}
