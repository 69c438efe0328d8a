/**
 * The few things that scripts of the core need of a court's page. The core is compiled without a browser's types, so
 * that nothing else in it can take itself for a page.
 */
export interface Elemento {
  readonly innerText: string;
  readonly textContent: string;
  readonly className: string;
  readonly parentElement: Elemento | null;
  readonly previousElementSibling: Elemento | null;
  getAttribute(nome: string): string | null;
  matches(seletor: string): boolean;
  closest(seletor: string): Elemento | null;
  contains(outro: Elemento): boolean;
  querySelectorAll(seletor: string): Iterable<Elemento>;
  getClientRects(): { readonly length: number };
  dispatchEvent(evento: object): boolean;
  click(): void;
  focus(): void;
}

interface Formulario extends Elemento {
  requestSubmit(): void;
}

/** An input, a select or a button. */
export interface Campo extends Elemento {
  type: string;
  value: string;
  checked: boolean;
  readonly id: string;
  readonly name: string;
  readonly title: string;
  readonly placeholder: string;
  readonly maxLength: number;
  readonly disabled: boolean;
  readonly readOnly: boolean;
  readonly form: Formulario | null;
  readonly labels: Iterable<Elemento> | null;
  readonly options: Iterable<Opcao>;
  readonly selectedOptions: Iterable<Opcao>;
}

interface Opcao {
  readonly text: string;
  readonly value: string;
}

export interface Documento {
  readonly body: Elemento;
  getElementById(id: string): Campo | null;
  querySelectorAll(seletor: string): Iterable<Campo>;
}
