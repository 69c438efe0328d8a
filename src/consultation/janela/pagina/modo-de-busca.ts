import type { Busca, CampoDeBusca } from './campo-de-busca.js';
import type { Campo, Documento, Elemento } from './dom.js';
import type { Ferramentas } from './ferramentas.js';

declare const document: Documento;

/** The kinds of search that a page offers to choose from. Runs in the page, as text. */
export function criarModoDeBusca(pagina: Ferramentas, { tipo, palavras }: Busca, { candidatos }: CampoDeBusca) {
  const { todos, dentro, textoDe, visivel, contem, rotulo } = pagina;
  const nomeia = (texto: string) =>
    palavras.modos.some((modo) => contem(modo, texto)) && !contem(palavras.alheios, texto);
  const textoDoRadio = (radio: Campo) => `${rotulo(radio)} ${radio.value}`;

  function trocarOpcao(): string | undefined {
    const listas = todos('select').filter(visivel);
    // "Nome do advogado" names a search by OAB too, but less surely than "OAB".
    for (const modo of palavras.modos) {
      for (const lista of listas) {
        const opcao = [...lista.options].find(
          ({ text }) => text.trim().length <= 40 && contem(modo, text) && nomeia(text),
        );
        if (!opcao || opcao.value === lista.value) continue;
        pagina.escrever(lista, opcao.value);
        return opcao.text.trim();
      }
    }
    return undefined;
  }

  function trocarRadio(): string | undefined {
    const radio = todos('input[type="radio"]').find(
      (opcao) =>
        !opcao.disabled &&
        !opcao.checked &&
        nomeia(textoDoRadio(opcao)) &&
        [opcao, ...(opcao.labels ?? [])].some(visivel),
    );
    if (radio) pagina.clicar([...(radio.labels ?? [])][0] ?? radio);
    return radio && textoDoRadio(radio);
  }

  const AREA =
    'form, fieldset, [role="tablist"], [role="tab"], .nav, .tabs, .tab, [class*="consulta" i], [class*="pesquisa" i], ' +
    '[class*="busca" i], [class*="search" i]';
  function eAba(elemento: Elemento): boolean {
    const texto = textoDe(elemento);
    if (!texto || texto.length > 30 || !nomeia(texto) || !visivel(elemento)) return false;
    if (!elemento.closest(AREA) || dentro(elemento, 'input, select').length) return false;
    const endereco = elemento.getAttribute('href') ?? '';
    return !/^https?:/i.test(endereco) || endereco.includes('#');
  }
  function trocarAba(): string | undefined {
    // A login has tabs too, and "CPF" is one of them.
    if (tipo === 'numero' || pagina.pedeSenha(document.body)) return undefined;
    const abas = todos('[role="tab"], .nav-link, .tab, li, button, label, a, span').filter(eAba);
    const aba = abas.find((elemento) => elemento.matches('[role="tab"]')) ?? abas[0];
    if (aba) pagina.clicar(aba);
    return aba && textoDe(aba);
  }

  return {
    /** The one field beside a choice that already stands on this kind: it needs no name of its own. */
    campo(): Campo | undefined {
      const escolhido =
        todos('select').find(
          (lista) => visivel(lista) && [...lista.selectedOptions].some(({ text }) => nomeia(text)),
        ) ?? todos('input[type="radio"]').find((radio) => radio.checked && nomeia(textoDoRadio(radio)));
      if (!escolhido) return undefined;
      const vizinhos = candidatos.filter(({ form }) => !escolhido.form || form === escolhido.form);
      return vizinhos.length === 1 ? vizinhos[0] : undefined;
    },
    /** Chooses this kind, and answers what was chosen. */
    trocar(): string | undefined {
      const opcao = trocarOpcao() ?? trocarRadio();
      if (opcao) return `opção ${opcao.slice(0, 30)}`;
      const aba = trocarAba();
      return aba && `aba ${aba}`;
    },
  };
}
