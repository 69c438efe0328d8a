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

function contarDjen(passada: PassadaDjen | Ocupado): string {
  if ('ocupado' in passada) return EM_ANDAMENTO;
  const { verificados, novos, falhas, pendentes } = passada;
  return juntar([
    verificados && 'DJEN conferido',
    verificados && (publicadas(novos) || 'sem publicações novas'),
    falhas && plural(falhas, 'falha no DJEN', 'falhas no DJEN'),
    // Those that failed stay due.
    naFila(pendentes - falhas),
  ]);
}

const falhouEm = (passada: PromiseSettledResult<{ falhas: number } | Ocupado>): boolean =>
  passada.status === 'rejected' || ('falhas' in passada.value && passada.value.falhas > 0);

/** One pass of both monitors now, and what came of it in one line, which stays when a source was silent. */
export async function verificarMonitorados(): Promise<void> {
  const [banco, djen] = await Promise.allSettled([vestorin.bancoAtualizarAgora(), vestorin.alertasVerificarAgora()]);
  const ditos = [
    banco.status === 'fulfilled' && contarProcessos(banco.value),
    djen.status === 'fulfilled' && contarDjen(djen.value),
    ...[banco, djen].map(
      (passada) => passada.status === 'rejected' && (mensagemDe(passada.reason) || 'Não foi possível conferir.'),
    ),
  ];
  const partes = [...new Set(ditos)].filter(Boolean);
  if (!partes.length) return toast('Tudo já foi conferido há pouco.');
  toast(juntar(partes), [banco, djen].some(falhouEm));
}
