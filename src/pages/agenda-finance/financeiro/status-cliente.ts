import type { Processo } from '../../../shared/store/processos.js';
import { rotular } from '../../base/campos.js';
import { abrirDialogo } from '../../base/dialogo.js';
import { btn, el } from '../../base/elementos.js';
import { mostrarErrosNosCampos } from '../../base/erros-de-campo.js';
import { copiarTexto, toast } from '../../base/mensagens.js';
import { atosDe, lerAlertasDe } from '../../research/publicacoes/atos.js';
import { VestorinStatusCliente } from './mensagem-ao-cliente.js';

const { acharCliente, gerarMensagem } = VestorinStatusCliente;

/** What the office already holds about a lawsuit, as a message to its client. What can't be read stays out of it. */
async function preparar(processo: Processo) {
  const { numero } = processo;
  const [clientes, registro, alertas] = await Promise.all([
    vestorin.listarClientes().catch(() => []),
    numero ? vestorin.bancoObter(numero).catch(() => null) : null,
    numero ? lerAlertasDe([numero]).catch(() => new Map<string, never>()) : new Map<string, never>(),
  ]);
  const [ultimoMovimento] = atosDe(registro ?? undefined, { alertas: [...alertas.values()].flat() });
  return gerarMensagem(processo, acharCliente(clientes, processo), { situacao: registro?.situacao, ultimoMovimento });
}

/** Keeps a number that nobody had written down: the next message needs it too. Answers whether it did. */
async function guardarTelefone(processo: Processo, telefone: string): Promise<boolean> {
  const cliente = acharCliente(await vestorin.listarClientes(), processo);
  if (!cliente || cliente.telefone?.trim()) return false;
  await vestorin.salvarCliente({ ...cliente, telefone });
  return true;
}

/**
 * Proposes a message that tells a client how his lawsuit stands. It only leaves the computer by the lawyer's own hand.
 * `aoGuardar` follows when his record has got his number.
 */
export async function escreverAoCliente(processo: Processo, aoGuardar: () => unknown): Promise<void> {
  const { mensagem, telefone, avisos } = await preparar(processo);
  const campoTelefone = el('input');
  campoTelefone.type = 'tel';
  campoTelefone.placeholder = 'Ex.: (21) 99999-9999';
  campoTelefone.value = telefone;
  const campoMensagem = el('textarea');
  campoMensagem.rows = 14;
  campoMensagem.dataset.limite = '1500';
  campoMensagem.value = mensagem;
  campoMensagem.autofocus = true;
  const copiar = btn('Copiar texto', () => copiarTexto(campoMensagem.value, () => toast('Texto copiado.')));
  const conteudo = el('div', undefined, 'area');
  conteudo.append(
    ...avisos.map((texto) => el('p', texto, 'faixa')),
    rotular('Telefone do cliente (com DDD)', 'telefoneDoStatus', campoTelefone),
    rotular('Mensagem', 'mensagemDoStatus', campoMensagem),
    copiar,
  );
  const fechar = abrirDialogo('Escrever ao cliente', conteudo, {
    rotulo: 'Abrir no WhatsApp',
    async acao() {
      await vestorin.abrirWhatsApp(campoTelefone.value, campoMensagem.value);
      const guardado = await guardarTelefone(processo, campoTelefone.value).catch(() => false);
      fechar();
      const novidade = guardado ? ' O telefone ficou no cadastro do cliente.' : '';
      toast(`WhatsApp aberto com a conversa e o texto prontos. Confira e envie.${novidade}`);
      if (guardado) await aoGuardar();
    },
  });
  mostrarErrosNosCampos(campoMensagem.form!);
}
