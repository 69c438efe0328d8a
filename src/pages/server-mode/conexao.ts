import type { SessaoOperacional } from '../../shared/acesso.js';
import { rotular } from '../base/campos.js';
import { abrirDialogo } from '../base/dialogo.js';
import { btn, el } from '../base/elementos.js';
import { oferecerNoErro } from '../base/mensagens.js';
import { recado } from '../base/recados.js';
import { sessao } from './sessao.js';

/** What is said, each at its time, when the server stops answering or no longer knows who is here. */

const HORA = new Intl.DateTimeFormat('pt-BR', { hour: '2-digit', minute: '2-digit' });

let fora = false;
const aoVoltarDoServidor: (() => unknown)[] = [];

/** Runs something each time the server answers again, or its user has signed in again without leaving the page. */
export const aoVoltar = (acao: () => unknown): unknown => aoVoltarDoServidor.push(acao);

function voltou(): void {
  fora = false;
  recado('servidor');
  for (const acao of aoVoltarDoServidor) acao();
}

/** The server answered somebody: if it was away, it is back. */
const respondeu = (): unknown => fora && voltou();

/** Reads who is signed in and what he may do. A page that is open stays as it is, whatever the answer. */
export async function conferirSessao(status = vestorin.operacionalStatus()): Promise<SessaoOperacional> {
  const atual = await status;
  if (atual.usuario) sessao.atual = atual;
  if (atual.semResposta) {
    const desde = HORA.format(new Date());
    if (!fora) recado('servidor', `O servidor do escritório não responde desde ${desde}. O painel volta sozinho.`);
    fora = true;
    return atual;
  }
  respondeu();
  if (atual.usuario && atual.ativado) recado('sessao');
  else if (atual.usuario) recado('sessao', 'Você não faz mais parte deste escritório.');
  else recado('sessao', 'Sua sessão no servidor terminou.', btn('Entrar de novo', entrarDeNovo));
  return atual;
}

/** Whoever can't save because his session has ended finds the way back in the refusal itself. */
export const oferecerEntrada = (): void =>
  oferecerNoErro(async () => {
    const { usuario, semResposta } = await conferirSessao();
    return usuario || semResposta ? undefined : btn('Entrar de novo', entrarDeNovo);
  });

/** Signs in again to the office that the open page belongs to, and to no other: what is saved there must not go astray. */
async function reabrirSessao(email: string, senha: string): Promise<SessaoOperacional> {
  const daPagina = sessao.atual.escritorio?.id;
  const nova = await vestorin.operacionalLogin({ email, senha });
  if (!daPagina || nova.escritorio?.id === daPagina) return nova;
  try {
    return await vestorin.operacionalAlternar(daPagina);
  } catch (erro) {
    await vestorin.operacionalSair().catch(() => undefined);
    throw erro;
  }
}

/** A session ends in the middle of the work: whoever goes on with it finds the page as it was. */
function entrarDeNovo(): void {
  const email = sessao.atual.usuario?.email ?? '';
  const senha = el('input');
  senha.type = 'password';
  senha.autocomplete = 'current-password';
  senha.required = true;
  const campos = el('div', undefined, 'campos');
  campos.append(rotular(`Senha de ${email}`, 'senha', senha));
  const fechar = abrirDialogo('Entrar de novo', campos, {
    rotulo: 'Entrar',
    async acao() {
      await conferirSessao(reabrirSessao(email, senha.value));
      fechar();
      voltou();
    },
  });
}
