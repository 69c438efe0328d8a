import type { Processo } from '../../../shared/store/processos.js';
import { mensagemDe } from '../../../shared/texto.js';
import { rotular } from '../../base/campos.js';
import { btn, el } from '../../base/elementos.js';
import { ocupar } from '../../base/mensagens.js';
import { VestorinStatusCliente } from './mensagem-ao-cliente.js';

const { acharCliente, gerarMensagem } = VestorinStatusCliente;

/** What the office already holds about a lawsuit, as a message to its client. What can't be read stays out of it. */
async function preparar(processo: Processo) {
  const [clientes, registro] = await Promise.all([
    vestorin.listarClientes().catch(() => []),
    processo.numero ? vestorin.bancoObter(processo.numero).catch(() => null) : null,
  ]);
  return gerarMensagem(processo, acharCliente(clientes, processo), registro ?? undefined);
}

function proposta({ mensagem, telefone, avisos }: Awaited<ReturnType<typeof preparar>>, cancelar: () => void) {
  const campoTelefone = el('input');
  campoTelefone.type = 'tel';
  campoTelefone.placeholder = 'Ex.: (21) 99999-9999';
  campoTelefone.value = telefone;
  const campoMensagem = el('textarea');
  campoMensagem.rows = 12;
  campoMensagem.dataset.limite = '1500';
  campoMensagem.value = mensagem;
  const aviso = el('p', undefined, 'sob-campo');
  aviso.setAttribute('role', 'status');

  const copiar = async () => {
    aviso.textContent = await navigator.clipboard.writeText(campoMensagem.value).then(
      () => 'Texto copiado.',
      () => 'Não foi possível copiar automaticamente; selecione e copie o texto.',
    );
  };
  const abrir = btn('Abrir no WhatsApp', () => ocupar(abrir, enviar), 'primary');
  async function enviar(): Promise<void> {
    abrir.textContent = 'Abrindo...';
    aviso.textContent = await vestorin.abrirWhatsApp(campoTelefone.value, campoMensagem.value).then(
      () => 'WhatsApp aberto com a conversa e o texto prontos. Confira e envie.',
      (erro) => mensagemDe(erro) || 'Não foi possível abrir o WhatsApp.',
    );
    abrir.textContent = 'Abrir no WhatsApp';
  }
  const botoes = el('div', undefined, 'botoes');
  botoes.append(abrir, btn('Copiar texto', copiar, ''), btn('Cancelar', cancelar, ''));
  return [
    ...avisos.map((texto) => el('p', texto, 'faixa')),
    rotular('Telefone do cliente (com DDD)', 'telefoneDoStatus', campoTelefone),
    rotular('Mensagem (revise e edite antes de enviar)', 'mensagemDoStatus', campoMensagem),
    aviso,
    botoes,
  ];
}

/** A message that tells a client how his lawsuit stands. It only leaves the computer by the lawyer's own hand. */
export function montarStatusCliente(caixa: HTMLElement, processo: Processo): void {
  const resultado = el('div', undefined, 'area');
  resultado.hidden = true;
  const gerar = btn('Gerar status para o cliente', () => ocupar(gerar, mostrar), '');
  function cancelar(): void {
    resultado.hidden = true;
    resultado.replaceChildren();
    gerar.textContent = 'Gerar status para o cliente';
    gerar.focus();
  }
  async function mostrar(): Promise<void> {
    const rotulo = gerar.textContent;
    gerar.textContent = 'Gerando...';
    try {
      resultado.replaceChildren(...proposta(await preparar(processo), cancelar));
      gerar.textContent = 'Gerar novamente';
    } catch (erro) {
      resultado.replaceChildren(el('p', `Não foi possível gerar a mensagem: ${mensagemDe(erro)}`, 'mau'));
      gerar.textContent = rotulo;
    }
    resultado.hidden = false;
    resultado.scrollIntoView({ block: 'nearest' });
  }
  caixa.append(
    el('h2', 'Status para o cliente'),
    el(
      'p',
      'Gere uma mensagem de andamento em linguagem simples e envie pelo WhatsApp do cliente. Nada é enviado automaticamente — você revisa e dá o último clique.',
    ),
    gerar,
    resultado,
  );
}
