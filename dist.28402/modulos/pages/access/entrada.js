/*
 * Drives the sign-in page, which serves two kinds of account: the owner, kept on this computer,
 * and users registered on a server. Start-up loads both statuses into local and central, then
 * leaves for another page, shows the waiting screen or leaves the form ready. On submit, modo
 * chooses between creating and entering, and eProprietario chooses between the local and server
 * calls. A submit waits for start-up, since both choices depend on what it loads.
 */
import { elemento, mostrarFalha, tentar } from './campos.js';

const campo = (id) => elemento(id);
const [nome, email, senha, confirmar, lembrar] = ['nome', 'email', 'senha', 'confirmar', 'lembrar'].map(campo);
let modo = 'login';
let central = false;
let local = {
  inicializado: false,
  email: '',
  autenticado: false,
  lembrar: { disponivel: false, lembrado: false, email: '' },
};
const emailAtual = () => email.value.trim().toLowerCase();
/**
 * In central mode nobody counts as the local owner. The empty check keeps a blank e-mail field
 * from matching an owner that was not set.
 */
const eProprietario = () => !central && local.email !== '' && emailAtual() === local.email.toLowerCase();
const abrirPainel = () => location.assign('painel.html');
function atualizarGrupoLembrar() {
  const proprietario = eProprietario();
  elemento('grupoLembrar').hidden = !proprietario;
  elemento('avisoLembrar').hidden = !proprietario;
  // The owner's account is created from the password alone, so a name is demanded just for server
  // registration.
  nome.required = modo === 'cadastro' && !proprietario;
}
function mudarModo(novo) {
  modo = novo;
  const cadastro = modo === 'cadastro';
  elemento('titulo').textContent = cadastro ? 'Crie sua conta' : 'Acesse sua conta';
  elemento('enviar').textContent = cadastro ? 'Criar conta' : 'Entrar';
  elemento('trocar').textContent = cadastro ? 'Já tenho conta' : 'Criar minha conta';
  elemento('dadosCadastro').hidden = !cadastro;
  elemento('confirmaCadastro').hidden = !cadastro;
  // Required must go off along with the hidden field, or the browser would refuse to submit the
  // login form.
  confirmar.required = cadastro;
  senha.autocomplete = cadastro ? 'new-password' : 'current-password';
  elemento('erro').textContent = '';
  atualizarGrupoLembrar();
}
function mostrarEspera(visivel) {
  elemento('espera').hidden = !visivel;
  elemento('form').hidden = visivel;
  elemento('trocar').hidden = visivel;
}
function esperarVinculo(sessao) {
  mostrarEspera(true);
  elemento('erro').textContent = '';
  elemento('titulo').textContent = 'Falta o vínculo com o escritório';
  elemento('usuarioPendente').textContent =
    `Conta: ${sessao.usuario?.email || emailAtual()} • Aguardando vínculo com escritório`;
}
function exigirSenhasIguais() {
  if (senha.value !== confirmar.value) throw new Error('As senhas não coincidem');
}
async function criarContaProprietaria() {
  exigirSenhasIguais();
  if (local.inicializado) {
    throw new Error('A conta proprietária já existe. Use Entrar ou a recuperação administrativa.');
  }
  await vestorin.criarContaLocal(senha.value, lembrar.checked);
  abrirPainel();
}
async function registrarNoServidor() {
  exigirSenhasIguais();
  // Captured before the fields are cleared, so registration and the login after it use the same
  // credentials.
  const dados = { email: emailAtual(), senha: senha.value };
  await vestorin.operacionalRegistrar({ ...dados, nome: nome.value.trim() });
  const sessao = await vestorin.operacionalLogin(dados);
  senha.value = '';
  confirmar.value = '';
  esperarVinculo(sessao);
}
async function entrarNoServidor() {
  const sessao = await vestorin.operacionalLogin({ email: emailAtual(), senha: senha.value });
  senha.value = '';
  if (sessao.ativado) abrirPainel();
  else esperarVinculo(sessao);
}
async function entrarComoProprietario() {
  await vestorin.entrarLocal(emailAtual(), senha.value, lembrar.checked);
  abrirPainel();
}
async function abrir() {
  const [acesso, sessao] = await Promise.all([vestorin.statusLocal(), vestorin.operacionalStatus()]);
  local = acesso;
  central = sessao.modoCentral;
  // The local login counts outside central mode; a server session also needs to be activated.
  if ((local.autenticado && !central) || (sessao.usuario && sessao.ativado)) return abrirPainel();
  if (sessao.usuario) esperarVinculo(sessao);
  else if (!central && !local.email) return location.replace('primeiro-acesso.html');
  if (!local.lembrar.disponivel) {
    lembrar.checked = false;
    lembrar.disabled = true;
    elemento('avisoLembrar').textContent =
      'O Windows não oferece proteção de senha neste computador; digite-a a cada acesso.';
  }
  if (new URLSearchParams(location.search).has('criar') && !local.inicializado) {
    email.value = local.email;
    mudarModo('cadastro');
    senha.focus();
  }
  // The e-mail comparison may give a new answer now that local and central are loaded.
  atualizarGrupoLembrar();
}
/**
 * The catch shows a start-up failure and lets aberta fulfil, so later submits are not rejected by
 * it.
 */
const aberta = abrir()
  .catch(mostrarFalha)
  .finally(() => performance.mark('pronta'));
email.addEventListener('input', atualizarGrupoLembrar);
elemento('trocar').addEventListener('click', () => mudarModo(modo === 'login' ? 'cadastro' : 'login'));
elemento('sair').addEventListener('click', async () => {
  // A failed sign-out is ignored so that the user still gets the form back.
  await vestorin.operacionalSair().catch(() => void 0);
  mostrarEspera(false);
  // Also restores the title that esperarVinculo replaced.
  mudarModo('login');
});
elemento('form').addEventListener('submit', (evento) => {
  evento.preventDefault();
  tentar(async () => {
    await aberta;
    // Read after the wait because abrir may have switched to cadastro.
    const cadastro = modo === 'cadastro';
    if (eProprietario()) await (cadastro ? criarContaProprietaria() : entrarComoProprietario());
    else await (cadastro ? registrarNoServidor() : entrarNoServidor());
  });
});
