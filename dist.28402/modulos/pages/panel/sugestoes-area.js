/*
 * Wraps a text field in an accessible combobox whose suggestions are filtered as the user types.
 * Focus, typing and arrow keys rebuild the list through `sugerir`; a click or Enter copies the
 * name into the field and closes the list. The highlight lives in `destacada` and goes back to -1
 * with each rebuild.
 */
import { el } from '../base/elementos.js';
import { norm } from '../base/formatos.js';

/**
 * 'Civil' is searched as 'Civil Cível', so text matching either word finds it.
 */
const pesquisavel = (nome) => norm(nome === 'Civil' ? 'Civil Cível' : nome);
function criarAreaInput(campo, sugestoes) {
  const envoltorio = el('div', void 0, 'com-sugestoes');
  const caixa = el('div', void 0, 'ves-opcoes');
  caixa.id = `opcoes-${campo.name}`;
  caixa.setAttribute('role', 'listbox');
  caixa.setAttribute('aria-label', 'Sugestões');
  campo.autocomplete = 'off';
  campo.setAttribute('role', 'combobox');
  campo.setAttribute('aria-autocomplete', 'list');
  campo.setAttribute('aria-controls', caixa.id);
  // Appending moves the field into the wrapper, so the caller must put the returned element in the
  // page.
  envoltorio.append(campo, caixa);
  let destacada = -1;
  const opcoes = () => [...caixa.children];
  const mostrar = (visivel) => {
    caixa.hidden = !visivel;
    campo.setAttribute('aria-expanded', String(visivel));
  };
  const escolher = (nome) => {
    campo.value = nome;
    // Gaining focus runs `sugerir` and can reopen the list, so hiding comes afterwards.
    campo.focus();
    mostrar(false);
  };
  function sugerir() {
    const procurado = norm(campo.value);
    const achadas = sugestoes.filter((nome) => nome !== campo.value && pesquisavel(nome).includes(procurado));
    caixa.replaceChildren(
      ...achadas.map((nome, indice) => {
        const opcao = el('button', nome, 'ves-opcao');
        opcao.type = 'button';
        opcao.id = `${caixa.id}-${indice}`;
        opcao.tabIndex = -1;
        opcao.setAttribute('role', 'option');
        opcao.addEventListener('click', () => escolher(nome));
        return opcao;
      }),
    );
    destacar(-1);
    mostrar(achadas.length > 0);
  }
  function destacar(indice) {
    destacada = indice;
    for (const [posicao, opcao2] of opcoes().entries()) {
      opcao2.classList.toggle('ativa', posicao === indice);
      opcao2.setAttribute('aria-selected', String(posicao === indice));
    }
    const opcao = opcoes()[indice];
    opcao?.scrollIntoView({ block: 'nearest' });
    if (opcao) campo.setAttribute('aria-activedescendant', opcao.id);
    else campo.removeAttribute('aria-activedescendant');
  }
  function percorrer(passo) {
    if (caixa.hidden) sugerir();
    const total = opcoes().length;
    // With five options and none highlighted, down gives (-1+1+5)%5 = 0 and up gives (0-1+5)%5 =
    // 4; down from 4 wraps to 0.
    if (total) destacar((Math.max(destacada, passo === 1 ? -1 : 0) + passo + total) % total);
  }
  function acaoDa(tecla) {
    if (tecla === 'ArrowDown') return () => percorrer(1);
    if (tecla === 'ArrowUp') return () => percorrer(-1);
    // Arrows also open a closed list; past this point keys act on an open one, and an undefined
    // result leaves the browser's default.
    if (caixa.hidden) return void 0;
    if (tecla === 'Escape') return () => mostrar(false);
    const nome = opcoes()[destacada]?.textContent;
    return tecla === 'Enter' && nome ? () => escolher(nome) : void 0;
  }
  campo.addEventListener('keydown', (evento) => {
    const acao = acaoDa(evento.key);
    if (!acao) return;
    evento.preventDefault();
    acao();
  });
  campo.addEventListener('focus', sugerir);
  campo.addEventListener('input', sugerir);
  campo.addEventListener('blur', () => mostrar(false));
  // Keeps focus in the field; otherwise blur would hide the list before the click arrived.
  caixa.addEventListener('mousedown', (evento) => evento.preventDefault());
  mostrar(false);
  return envoltorio;
}

export { criarAreaInput };
