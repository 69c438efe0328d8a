/*
 * Tells the record dialog how a department is entered, saved, deleted and named, with two
 * additions to the plain fields: a list of further managers and a small panel that registers a new
 * one on the spot. `completar` puts both behind the select of the main manager. The panel saves
 * the person at once, through `vestorin`, and selects the new name in both lists, but the
 * department itself still waits for its own save. `preparar` then settles whether the manager is
 * stored as a link or only as a name.
 */
import type { Departamento } from '../../../shared/store/cadastros.js';
import { listaDeVarias, rotular } from '../../base/campos.js';
import { btn, el } from '../../base/elementos.js';
import { ocupar, toast } from '../../base/mensagens.js';
import type { TipoDeRegistro } from '../dialogo-registro.js';
import { estado } from '../estado.js';
import { mudar } from '../navegacao.js';
import { equipe, nomeDe, oferecer, pessoas } from '../opcoes-do-escritorio.js';
import { AREAS } from './areas-juridicas.js';

export const DEPARTAMENTO: TipoDeRegistro<Departamento> = {
  titulos: { novo: 'Novo departamento', edicao: 'Editar departamento' },
  campos: [
    { chave: 'nome', rotulo: 'Nome do departamento', sugestoes: AREAS, obrigatorio: true, colunas: 12 },
    { chave: 'gestorId', rotulo: 'Gestor', opcoes: pessoas, colunas: 12 },
    { chave: 'descricao', rotulo: 'Descrição', tipo: 'paragrafo', limite: 2000 },
  ],
  completar(controles, departamento) {
    const principal = controles.gestorId as HTMLSelectElement;
    // A new department has neither value, so `outros` stays undefined and nobody is chosen
    // beforehand.
    const { gestorId, gestoresIds } = departamento ?? {};
    oferecer(principal, departamento?.responsavel);
    // The main one has a list of its own.
    const outros = gestoresIds?.filter((id) => id !== gestorId);
    const adicionais = listaDeVarias(equipe(outros), outros, 6);
    const lista = rotular('Outros gestores', 'gestoresIds', adicionais);
    // `after` needs the select to be in its box and the box in the form already. The panel comes
    // first, then the other managers.
    principal.parentElement!.after(cadastroRapido(departamento, principal, adicionais), lista);
    // `gestoresIds` isn't among `campos`, so its control has to be added to the others by hand.
    Object.assign(controles, { gestoresIds: adicionais });
  },
  preparar(dados) {
    // A value that `nomeDe` finds no collaborator for is taken as a name: it moves to
    // `responsavel`, and the link is emptied. So a manager known only by name outlives an edit of
    // the department.
    const nome = nomeDe('colaboradores', dados.gestorId);
    return nome ? { ...dados, responsavel: nome } : { ...dados, gestorId: '', responsavel: dados.gestorId };
  },
  gravar: (dados) => vestorin.salvarRegistro('departamentos', dados),
  frases: { salvo: 'Departamento salvo.', excluido: 'Departamento excluído.' },
  chamar: ({ nome }) => `o departamento ${nome}`,
  apagar: (id) => vestorin.excluirRegistro('departamentos', id),
};

/** Registers a manager without leaving the department's form; the person stays, whatever becomes of the form. */
function cadastroRapido(
  departamento: Departamento | undefined,
  principal: HTMLSelectElement,
  adicionais: HTMLSelectElement,
): HTMLElement {
  const nome = campoSolto('Nome do novo gestor');
  nome.maxLength = 200;
  const email = campoSolto('E-mail (opcional)');
  email.type = 'email';
  const caixa = el('fieldset');
  caixa.hidden = true;

  const salvar = () =>
    ocupar(caixa, async () => {
      // Thrown before the call, so nothing is stored for a name of mere spaces.
      if (!nome.value.trim()) throw new Error('Informe o nome do gestor.');
      // A department that is still new has no id yet; the person is then saved without one.
      const gestor = await vestorin.salvarRegistro('colaboradores', {
        nome: nome.value,
        email: email.value,
        funcao: 'Gestor',
        status: 'Ativo',
        departamentoId: departamento?.id ?? '',
        departamento: departamento?.nome ?? '',
      });
      // An option can stand in one list only, so each gets its own. The last argument selects it.
      for (const lista of [principal, adicionais]) lista.add(new Option(gestor.nome, gestor.id, false, true));
      nome.value = '';
      email.value = '';
      // Closes the panel through its own button, which keeps `aria-expanded` in step. `abrir` is
      // declared further down, but exists by the time anybody can save.
      abrir.click();
      principal.focus();
      // The core has changed the department too: a form opened from the old list would take the manager out again.
      await mudar(estado.atual);
      toast('Gestor salvo e escolhido. Falta salvar o departamento.');
    });
  const campos = el('div', undefined, 'toolbar');
  const botao = btn('Salvar gestor', salvar, '');
  campos.append(nome, email, botao);
  campos.addEventListener('keydown', ({ key, target }) => {
    // Enter on the button already clicks it; without this exception the manager would be saved
    // twice.
    if (key === 'Enter' && target !== botao) salvar();
  });
  caixa.append(campos);

  const abrir = btn('+ Novo gestor', () => {
    caixa.hidden = !caixa.hidden;
    abrir.setAttribute('aria-expanded', String(!caixa.hidden));
    if (!caixa.hidden) nome.focus();
  });
  abrir.setAttribute('aria-expanded', 'false');
  const tudo = el('div', undefined, 'largo cadastro-rapido');
  tudo.append(abrir, caixa);
  return tudo;
}

/** A field that belongs to no form: its Enter submits nothing, and what is half typed in it holds no other save up. */
function campoSolto(texto: string): HTMLInputElement {
  const campo = el('input');
  campo.placeholder = texto;
  campo.setAttribute('aria-label', texto);
  campo.setAttribute('form', '');
  return campo;
}
