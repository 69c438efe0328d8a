import { semUf } from '../../../shared/identificadores.js';
import { nomeSemTitulo } from '../../../shared/store/equipe.js';
import type { ConfiguracaoEscritorio } from '../../../shared/store/escritorio.js';
import { deixarMarcada } from '../../access/caixa-lembrar.js';
import { rotular } from '../../base/campos.js';
import { escolher } from '../../base/dialogo.js';
import { btn, card, el } from '../../base/elementos.js';
import { mostrarErrosNosCampos } from '../../base/erros-de-campo.js';
import { ocupar, tentar, toast } from '../../base/mensagens.js';
import { protegerRascunho } from '../../base/rascunho.js';
import { renderAcessosTribunal } from '../../research/tribunal/acessos-mni.js';
import { atualizarMoldura } from '../moldura.js';
import { cartaoDeBackup } from './cartao-backup.js';

type Digitados = Record<string, string>;
/** Answers false when nothing was kept. */
type Enviar = (digitados: Digitados, formulario: HTMLFormElement) => Promise<unknown>;

function campo(rotulo: string, nome: string, valor = '', tipo: 'input' | 'textarea' = 'input'): HTMLElement {
  const controle = el(tipo);
  controle.value = valor;
  controle.dataset.limite = '1000';
  return rotular(rotulo, nome, controle, tipo === 'textarea' ? 12 : 4);
}

function campoDeSenha(rotulo: string, nome: string, preenchimento: AutoFill): HTMLElement {
  const controle = el('input');
  Object.assign(controle, { type: 'password', required: true, autocomplete: preenchimento });
  return rotular(rotulo, nome, controle, 4);
}

/** A card with fields and one button, which sends them under their names. */
function formulario(titulo: string, campos: readonly HTMLElement[], rotulo: string, enviar: Enviar): HTMLElement {
  const quadro = card(titulo);
  const form = el('form');
  const controles = el('fieldset');
  const grade = el('div', undefined, 'campos');
  grade.append(...campos);
  controles.append(grade, el('button', rotulo, 'btn primary'));
  form.append(controles);
  mostrarErrosNosCampos(form);
  // Each card has a button of its own, and one of them was pressed.
  const guardado = protegerRascunho(form, undefined, `Descartar o que falta salvar em “${titulo}”?`);
  form.addEventListener('submit', (evento) => {
    evento.preventDefault();
    // Read first: the fields of a resting form send nothing.
    const digitados = Object.fromEntries(new FormData(form)) as Digitados;
    ocupar(controles, () => enviar(digitados, form).then((feito) => feito === false || guardado()));
  });
  quadro.append(form);
  return quadro;
}

/**
 * The owner's lawsuits and papers go by the collaborator that he is: a new name in the profile is his there too, or
 * another person's, which only its user knows. Answers false when he wants to look again.
 */
async function levarNomeAEquipe(nome = ''): Promise<boolean> {
  const { colaboradorId, nomePerfil } = await vestorin.obterConfiguracao();
  const novo = nomeSemTitulo(nome);
  if (!colaboradorId || !novo || novo === nomeSemTitulo(nomePerfil)) return true;
  const equipe = await vestorin.listarRegistros('colaboradores');
  const dono = equipe.find(({ id }) => id === colaboradorId);
  if (!dono || equipe.some((pessoa) => nomeSemTitulo(pessoa.nome) === novo)) return true;
  const resposta = await escolher(
    `${dono.nome}, da equipe, passa a se chamar ${nome.trim()}?`,
    ['outra', 'Não, é outra pessoa'],
    ['mesma', 'Sim, mudar o nome'],
  );
  if (resposta === 'mesma') await vestorin.salvarRegistro('colaboradores', { ...dono, nome: nome.trim() });
  return resposta !== undefined;
}

const cartaoDoPerfil = ({ nomePerfil, oab, telefonePerfil, enderecoPerfil }: ConfiguracaoEscritorio): HTMLElement =>
  formulario(
    'Meu perfil',
    [
      campo('Nome completo', 'nomePerfil', nomePerfil),
      campo('Inscrição na OAB, com a UF', 'oab', oab),
      campo('Telefone pessoal', 'telefonePerfil', telefonePerfil),
      campo('Endereço profissional', 'enderecoPerfil', enderecoPerfil),
    ],
    'Salvar perfil',
    async (perfil) => {
      if (!(await levarNomeAEquipe(perfil.nomePerfil))) return false;
      await vestorin.salvarConfiguracao(perfil);
      // Drawn anew, the page would forget what is half typed in its other cards.
      await atualizarMoldura();
      toast(['Perfil salvo.', ...semUf(perfil.oab)].join(' '));
    },
  );

const cartaoDoEscritorio = ({ nome, email, telefone, observacoes }: ConfiguracaoEscritorio): HTMLElement =>
  formulario(
    'Escritório',
    [
      campo('Nome do escritório', 'nome', nome),
      campo('E-mail', 'email', email),
      campo('Telefone', 'telefone', telefone),
      campo('Observações', 'observacoes', observacoes, 'textarea'),
    ],
    'Salvar escritório',
    async (escritorio) => {
      await vestorin.salvarConfiguracao(escritorio);
      toast('Escritório salvo.');
    },
  );

/** The fields below it are empty, but a backup can still bring back what was in them. */
function cartaoSemConfiguracao(): HTMLElement {
  const quadro = card('Escritório');
  quadro.append(
    el(
      'p',
      'As configurações do escritório não podem ser lidas. Restaure um backup para recuperá-las, ou preencha-as de novo.',
      'faixa mau',
    ),
  );
  return quadro;
}

const cartaoDaSenha = (): HTMLElement =>
  formulario(
    'Senha',
    [
      campoDeSenha('Senha atual', 'atual', 'current-password'),
      campoDeSenha('Nova senha (8 caracteres ou mais)', 'nova', 'new-password'),
      campoDeSenha('Repita a nova senha', 'confirmar', 'new-password'),
    ],
    'Alterar senha',
    async ({ atual = '', nova = '', confirmar }, form) => {
      if (nova !== confirmar) throw new Error('As novas senhas não são iguais.');
      if (nova.length < 8) throw new Error('Use pelo menos 8 caracteres.');
      await vestorin.alterarSenhaLocal(atual, nova);
      form.reset();
      toast('Senha alterada.');
    },
  );

function cartaoDoAcesso({ lembrado, disponivel }: { lembrado: boolean; disponivel: boolean }): HTMLElement {
  const quadro = card('Entrada neste computador');
  if (!lembrado) {
    const semSenha = disponivel ? ' Para entrar sem ela, marque “Lembrar meu acesso” ao entrar.' : '';
    quadro.append(el('p', `O Vestorin pede a senha ao abrir.${semSenha}`));
    return quadro;
  }
  const esquecer = async () => {
    await vestorin.esquecerAcessoLocal();
    deixarMarcada(false);
    // As with the profile, the other cards keep what is half typed in them.
    const novo = cartaoDoAcesso({ lembrado: false, disponivel });
    quadro.replaceWith(novo);
    novo.tabIndex = -1;
    novo.focus();
    toast('O Vestorin volta a pedir a senha ao abrir.');
  };
  quadro.append(
    el('p', 'O Vestorin abre sem pedir a senha.'),
    btn('Voltar a pedir a senha', () => tentar(esquecer), ''),
  );
  return quadro;
}

/** Asks for the settings itself: the panel's data can't be loaded while any collection is damaged. */
export async function renderConfiguracoes(area: HTMLElement): Promise<void> {
  const [configuracao, acesso] = await Promise.all([
    vestorin.obterConfiguracao().catch(() => undefined),
    vestorin.statusLocal().catch(() => undefined),
  ]);
  area.classList.add('configuracoes');
  if (!configuracao || configuracao.danificada) area.append(cartaoSemConfiguracao());
  if (configuracao) area.append(cartaoDoPerfil(configuracao), cartaoDoEscritorio(configuracao));
  area.append(cartaoDeBackup(), cartaoDaSenha());
  if (acesso) area.append(cartaoDoAcesso(acesso.lembrar));
  await renderAcessosTribunal(area);
}
