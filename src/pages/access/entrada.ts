import type { EstadoAcessoLocal, SessaoOperacional } from '../../shared/acesso.js';
import { campoRecusado } from '../../shared/recusa-de-campo.js';
import { limpar, mostrarErrosNosCampos } from '../base/erros-de-campo.js';
import { deixadaMarcada, deixarMarcada } from './caixa-lembrar.js';
import { elemento, mostrarFalha, propor, tentar } from './campos.js';

const campo = (id: string) => elemento<HTMLInputElement>(id);
const [nome, email, senha, confirmar, lembrar] = ['nome', 'email', 'senha', 'confirmar', 'lembrar'].map(campo) as [
  HTMLInputElement,
  HTMLInputElement,
  HTMLInputElement,
  HTMLInputElement,
  HTMLInputElement,
];

let modo: 'login' | 'cadastro' = 'login';
const endereco = new URLSearchParams(location.search);
/** The first account of this computer, for the address that the first-start page asked for. */
const criando = endereco.has('criar');
let central = false;
let local: EstadoAcessoLocal = {
  inicializado: false,
  email: '',
  emailCorrigivel: false,
  autenticado: false,
  comEquipe: false,
  lembrar: { disponivel: false, lembrado: false, email: '' },
  homologacao: false,
};

const emailAtual = () => email.value.trim().toLowerCase();
const eProprietario = () => !central && local.email !== '' && emailAtual() === local.email.toLowerCase();
const abrirPainel = () => location.replace('painel.html');

function atualizarGrupoLembrar(): void {
  const proprietario = eProprietario();
  elemento('grupoLembrar').classList.toggle('ausente', !proprietario);
  nome.required = modo === 'cadastro' && !proprietario;
}

function mudarModo(novo: typeof modo): void {
  modo = novo;
  const cadastro = modo === 'cadastro';
  elemento('titulo').textContent = cadastro ? 'Crie sua conta' : 'Acesse sua conta';
  elemento('enviar').textContent = cadastro ? 'Criar conta' : 'Entrar';
  elemento('trocar').textContent = cadastro ? 'Já tenho conta' : 'Criar minha conta';
  elemento('dadosCadastro').hidden = !cadastro;
  elemento('confirmaCadastro').hidden = !cadastro;
  confirmar.required = cadastro;
  // What is too short for a new account may well be the password of an old one.
  limpar(senha);
  elemento('tamanhoSenha').hidden = !cadastro;
  senha.autocomplete = cadastro ? 'new-password' : 'current-password';
  elemento('erro').textContent = '';
  elemento('esqueceu').hidden = true;
  const daConta = cadastro && criando && local.emailCorrigivel;
  if (daConta) email.value = local.email;
  email.readOnly = daConta;
  elemento('corrigirEmail').hidden = !daConta;
  atualizarGrupoLembrar();
}

function mostrarEspera(visivel: boolean): void {
  clearTimeout(proximaProcura);
  elemento('espera').hidden = !visivel;
  elemento('descricao').hidden = visivel || !local.comEquipe;
  elemento('form').hidden = visivel;
  // An owner whose address comes with the installation has been asked for nothing yet.
  const semConta = !local.inicializado && !local.emailCorrigivel;
  elemento('trocar').hidden = visivel || !(local.comEquipe || semConta);
}

let proximaProcura: number;

/** The panel opens by itself once somebody has let the account in. */
function procurarVinculo(): void {
  proximaProcura = window.setTimeout(async () => {
    // A server that is away for a moment is asked again.
    const [escritorio] = await vestorin.operacionalEscritorios().catch(() => []);
    if (elemento('espera').hidden) return;
    // The service of a single computer has no offices to choose from: there a membership counts at once.
    const entrada = escritorio ? vestorin.operacionalAlternar(escritorio.id) : vestorin.operacionalStatus();
    const sessao = await entrada.catch(() => undefined);
    if (sessao?.ativado) abrirPainel();
    else procurarVinculo();
  }, 2000);
}

const ESPERA = {
  encerrado: [
    'Seu vínculo com o escritório foi encerrado',
    'Um gerente não pode incluir este e-mail de novo. Para voltar, crie outra conta, com outro e-mail, e peça que ele a inclua.',
  ],
  suspenso: [
    'O escritório está fechado',
    'Quem cuida do servidor o suspendeu, e ninguém entra nele. Nada foi apagado: quando for reaberto, o painel aparece.',
  ],
} as const;
const FALTA_O_VINCULO = 'Falta o vínculo com o escritório';
const NO_SERVIDOR =
  'Um gerente do escritório, ou quem cuida do servidor, precisa incluir este e-mail. Deixe esta página aberta: o painel aparece assim que isso acontecer.';
/** There is one window, and whoever includes the account needs it. */
const NESTE_COMPUTADOR =
  'Um gerente do escritório, ou quem administra este computador, precisa incluir este e-mail. Saia da conta, para que ele possa entrar, e volte depois.';

/** Whoever tries a server, or moves to one, has left his own records on this computer and finds another office. */
const registrosDeAntes = (): string =>
  central && local.inicializado
    ? 'Os registros que este computador tinha antes do servidor continuam guardados: “npm start local” os abre.'
    : '';

/** An account sees nothing until a manager adds its e-mail to the office. */
function esperarVinculo({ usuario, impedimento }: SessaoOperacional): void {
  mostrarEspera(true);
  elemento('erro').textContent = '';
  elemento('esqueceu').hidden = true;
  const [titulo, falta] = impedimento
    ? ESPERA[impedimento]
    : [FALTA_O_VINCULO, central ? NO_SERVIDOR : NESTE_COMPUTADOR];
  elemento('titulo').textContent = titulo;
  elemento('usuarioPendente').textContent = `Conta: ${usuario?.email || emailAtual()}`;
  elemento('oQueFalta').textContent = [falta, registrosDeAntes()].join(' ').trim();
  procurarVinculo();
}

function exigirSenhasIguais(): void {
  if (senha.value !== confirmar.value) throw new Error('As senhas não coincidem.');
}

async function criarContaProprietaria(): Promise<void> {
  exigirSenhasIguais();
  if (local.inicializado) throw new Error('Este e-mail já tem conta neste computador. Escolha “Já tenho conta”.');
  await vestorin.criarContaLocal(senha.value, lembrar.checked);
  deixarMarcada(lembrar.checked);
  const nomePerfil = nome.value.trim();
  // The account is there by now, and can't be made again; the settings ask for the name as well.
  if (nomePerfil) await vestorin.salvarConfiguracao({ nomePerfil }).catch(() => undefined);
  abrirPainel();
}

const ESQUECEU =
  'Quem esqueceu a senha cria outra conta, com outro e-mail, e pede ao gerente do escritório que a inclua.';
/** How it is done isn't told to everybody who stands before the computer. */
const ESQUECEU_O_DONO =
  'Esqueceu a senha? Os dados continuam guardados, e quem cuida deste computador pode criar outra: o README do Vestorin diz como.';

/** Whoever is refused with an address that he knows may have forgotten its password, and there is one way on. */
function ouEsqueceu<T>(pedido: Promise<T>): Promise<T> {
  pedido.catch((falha) => {
    const doDono = emailAtual() === local.email.toLowerCase();
    const esqueceu = eProprietario() ? ESQUECEU_O_DONO : ESQUECEU;
    const conselhos = [doDono && registrosDeAntes(), campoRecusado(falha) && esqueceu].filter(Boolean);
    elemento('esqueceu').textContent = conselhos.join(' ');
    elemento('esqueceu').hidden = !conselhos.length;
  });
  return pedido;
}

async function registrarNoServidor(): Promise<void> {
  exigirSenhasIguais();
  const dados = { email: emailAtual(), senha: senha.value };
  await ouEsqueceu(vestorin.operacionalRegistrar({ ...dados, nome: nome.value.trim() }));
  const sessao = await vestorin.operacionalLogin(dados);
  senha.value = '';
  confirmar.value = '';
  esperarVinculo(sessao);
}

async function entrarNoServidor(): Promise<void> {
  const sessao = await ouEsqueceu(vestorin.operacionalLogin({ email: emailAtual(), senha: senha.value }));
  senha.value = '';
  if (sessao.ativado) abrirPainel();
  else esperarVinculo(sessao);
}

async function entrarComoProprietario(): Promise<void> {
  await ouEsqueceu(vestorin.entrarLocal(emailAtual(), senha.value, lembrar.checked));
  if (!lembrar.disabled) deixarMarcada(lembrar.checked);
  abrirPainel();
}

/** The office is on a server that can't be found: whoever began another one here would work where no colleague looks. */
function mostrarRecusa(motivo: string): void {
  for (const parte of ['form', 'trocar']) elemento(parte).hidden = true;
  elemento('titulo').textContent = 'O servidor do escritório não foi encontrado';
  elemento('descricao').hidden = false;
  elemento('descricao').textContent = [
    'Este computador trabalha com o escritório que está num servidor, mas o endereço dele não serve. Peça a quem cuida do servidor o arquivo servidor-nuvem.json e abra o Vestorin com ele.',
    registrosDeAntes(),
  ]
    .join(' ')
    .trim();
  mostrarFalha(motivo);
}

/** Whose server gets the password that is typed here. */
function nomearServidor({ servidor = '', servidorAnterior }: EstadoAcessoLocal): void {
  if (!URL.canParse(servidor)) return;
  const { host } = new URL(servidor);
  elemento('servidor').textContent = `Servidor: ${host}`;
  elemento('servidor').hidden = false;
  if (!servidorAnterior) return;
  const antes = new URL(servidorAnterior).host;
  elemento('outroServidor').textContent =
    `Até agora este computador trabalhava com outro servidor${antes === host ? ', de mesmo endereço' : `: ${antes}`}. Antes de digitar a senha, confirme a mudança com quem cuida do servidor do escritório.`;
  elemento('outroServidor').hidden = false;
}

async function abrir(): Promise<void> {
  const [acesso, sessao] = await Promise.all([vestorin.statusLocal(), vestorin.operacionalStatus()]);
  local = acesso;
  central = sessao.modoCentral;
  if (local.servidorRecusado) return mostrarRecusa(local.servidorRecusado);
  nomearServidor(local);
  mostrarEspera(false);
  // No password of an office's server is remembered here, so its place isn't kept either.
  elemento('grupoLembrar').hidden = central;
  if ((local.autenticado && !central) || (sessao.usuario && sessao.ativado)) return abrirPainel();
  if (sessao.usuario) esperarVinculo(sessao);
  // The address may be wrong: a start without an account begins at the beginning.
  if (!sessao.usuario && !central && local.emailCorrigivel && !(criando && local.email)) {
    return location.replace('primeiro-acesso.html');
  }
  if (!sessao.usuario && endereco.has('sessao')) {
    mostrarFalha('Sua sessão no servidor terminou. Entre de novo para continuar.');
  }
  const { disponivel } = local.lembrar;
  lembrar.checked = disponivel && (!local.inicializado || deixadaMarcada());
  lembrar.disabled = !disponivel;
  elemento('avisoLembrar').textContent = disponivel
    ? 'O Vestorin abre sem pedir a senha.'
    : 'Este computador não tem onde guardar a senha: digite-a a cada vez.';
  elemento('aviso-homologacao').hidden = !local.homologacao;
  if (criando && !local.inicializado) mudarModo('cadastro');
  else if (!central) propor(email, local.email);
  // Whoever types already stays there: the rest of a password would stand readable in the field before it.
  if (document.activeElement === document.body) {
    (modo === 'cadastro' ? nome : email.value ? senha : email).focus();
  }
  atualizarGrupoLembrar();
}

const aberta = abrir()
  .catch(mostrarFalha)
  // From here on the page answers; the benchmark reads when that was.
  .finally(() => {
    performance.mark('pronta');
    // A new account begins with an empty place: what the page before remembered was somebody else's. The browser takes
    // its time to open that storage, so the page answers first.
    sessionStorage.clear();
  });

email.addEventListener('input', atualizarGrupoLembrar);
elemento('corrigirEmail').addEventListener('click', () => location.assign('primeiro-acesso.html'));
elemento('trocar').addEventListener('click', () => {
  mudarModo(modo === 'login' ? 'cadastro' : 'login');
  [nome, email, senha].find(({ value, offsetParent }) => offsetParent && !value)?.focus();
});
// Whatever is typed at the sign-in is right or wrong, never too short.
const curta = (valor: string) => (modo === 'cadastro' && valor.length < 8 ? 'Use 8 caracteres ou mais.' : '');
mostrarErrosNosCampos(elemento<HTMLFormElement>('form'), { senha: curta });
elemento('sair').addEventListener('click', () => {
  // A server that is away takes its time, and the session is gone here all the same.
  vestorin.operacionalSair().catch(() => undefined);
  mostrarEspera(false);
  mudarModo('login');
});
elemento('form').addEventListener('submit', (evento) => {
  evento.preventDefault();
  tentar(async () => {
    // Whose e-mail it is shows only then, and a system that unlocks its key store first may take a while.
    await aberta;
    const cadastro = modo === 'cadastro';
    if (eProprietario()) await (cadastro ? criarContaProprietaria() : entrarComoProprietario());
    else await (cadastro ? registrarNoServidor() : entrarNoServidor());
  });
});
