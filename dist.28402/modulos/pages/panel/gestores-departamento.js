/*
 * Provides the two manager controls of the department form: a multiple list of additional managers
 * and a small panel that registers a new collaborator as manager without leaving the dialog. The
 * panel saves the person at once, independently of the department, and selects them in both lists.
 */
import { btn, el, selectOptions } from '../base/elementos.js';
import { ocupar, toast } from '../base/mensagens.js';
import { estado } from './estado.js';
import { mudar } from './navegacao.js';

function listaDeGestores({ gestorId, gestoresIds } = {}) {
  const lista = el('select');
  const { colaboradores } = estado.dados;
  lista.multiple = true;
  // The height stays between three and six rows: one collaborator gives 3, ten give 6.
  lista.size = Math.min(6, Math.max(3, colaboradores.length));
  selectOptions(
    lista,
    colaboradores.map(({ id, nome }) => [id, nome]),
  );
  for (const opcao of lista.options) {
    // The main manager has a separate field and so is not preselected here.
    opcao.selected = opcao.value !== gestorId && Boolean(gestoresIds?.includes(opcao.value));
  }
  return lista;
}
function cadastroRapido(departamento, principal, adicionais) {
  const nome = campoSolto('Nome completo do novo gestor');
  nome.maxLength = 200;
  const email = campoSolto('E-mail profissional (opcional)');
  email.type = 'email';
  const caixa = el('fieldset');
  caixa.hidden = true;
  const salvar = () =>
    ocupar(caixa, async () => {
      if (!nome.value.trim()) throw new Error('Informe o nome do gestor.');
      const gestor = await vestorin.salvarRegistro('colaboradores', {
        nome: nome.value,
        email: email.value,
        funcao: 'Gestor',
        status: 'Ativo',
        departamentoId: departamento?.id ?? '',
        departamento: departamento?.nome ?? '',
      });
      // Both selects were filled before this person existed, so the option is added by hand. The
      // last argument selects it: the main field switches to it, while the multiple list keeps its
      // other choices.
      for (const lista of [principal, adicionais]) lista.add(new Option(gestor.nome, gestor.id, false, true));
      nome.value = '';
      email.value = '';
      // The panel is open at this point, so the click closes it and updates aria-expanded too.
      abrir.click();
      principal.focus();
      await mudar(estado.atual);
      toast('Gestor cadastrado e vinculado; conclua o cadastro do departamento.');
    });
  const campos = el('div', void 0, 'toolbar');
  const botao = btn('Salvar e selecionar gestor', salvar, '');
  campos.append(nome, email, botao);
  campos.addEventListener('keydown', ({ key, target }) => {
    // Enter on the button already triggers its click, so handling it here as well would save
    // twice.
    if (key === 'Enter' && target !== botao) salvar();
  });
  caixa.append(campos);
  const abrir = btn('+ Cadastrar novo gestor', () => {
    caixa.hidden = !caixa.hidden;
    abrir.setAttribute('aria-expanded', String(!caixa.hidden));
    if (!caixa.hidden) nome.focus();
  });
  abrir.setAttribute('aria-expanded', 'false');
  const tudo = el('div', void 0, 'largo cadastro-rapido');
  tudo.append(abrir, caixa);
  return tudo;
}
function campoSolto(texto) {
  const campo = el('input');
  campo.placeholder = texto;
  campo.setAttribute('aria-label', texto);
  // An explicit form attribute takes precedence over the enclosing form in deciding which form
  // owns the input.
  campo.setAttribute('form', '');
  return campo;
}

export { cadastroRapido, listaDeGestores };
