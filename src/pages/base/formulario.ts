import { type Campo, criarCampo } from './campos.js';
import { abrirDialogo } from './dialogo.js';
import { btn, el } from './elementos.js';
import { type Controle, mostrarErrosNosCampos, recusar } from './erros-de-campo.js';
import { ocupar } from './mensagens.js';
import { protegerRascunho } from './rascunho.js';

type Campos<C extends string> = readonly (Campo & { readonly chave: C })[];
type Enviar<C extends string> = (valores: Readonly<Record<C, string>>) => Promise<unknown>;

function criarGrade<C extends string>(campos: Campos<C>, iniciais: Partial<Record<C, unknown>> = {}) {
  const grade = el('fieldset', undefined, 'campos');
  const controles = {} as Record<C, Controle>;
  for (const campo of campos) {
    const { controle, caixa } = criarCampo(campo, iniciais[campo.chave]);
    controles[campo.chave] = controle;
    grade.append(caixa);
  }
  const valores = () =>
    Object.fromEntries(campos.map(({ chave }) => [chave, controles[chave].value])) as Record<C, string>;
  return { grade, controles, valores };
}

/**
 * Remembers what these controls hold. It answers how to read one of them: what was typed there, or else what stands there
 * `agora`, since a colleague may have changed it meanwhile.
 */
export function soOQueMudou(controles: readonly Controle[]) {
  const antes = new Map(controles.map((controle) => [controle, controle.value]));
  return (controle: Controle, agora: string | undefined): string =>
    controle.value === antes.get(controle) ? (agora ?? controle.value) : controle.value;
}

/** A form that stands on its page. It rests while what it holds is on its way, and keeps it. */
export function criarFormulario<C extends string>(campos: Campos<C>, rotulo: string, enviar: Enviar<C>) {
  const { grade, controles, valores } = criarGrade(campos);
  const formulario = el('form');
  const botao = btn(rotulo, () => undefined, '');
  botao.type = 'submit';
  const rodape = el('footer', undefined, 'botoes');
  rodape.append(botao);
  grade.append(rodape);
  formulario.append(grade);
  formulario.addEventListener('submit', (evento) => {
    evento.preventDefault();
    const embranco = Object.values<Controle>(controles).find(({ required, value }) => required && !value.trim());
    if (embranco) return recusar(embranco, 'Preencha este campo.');
    ocupar(grade, async () => {
      await enviar(valores());
      guardado();
    });
  });
  mostrarErrosNosCampos(formulario);
  /** Says that what the fields hold now is no draft: nobody is asked about it on leaving. */
  const guardado = protegerRascunho(formulario);
  return { formulario, controles, valores, rodape, guardado };
}

/** The same in a dialog, which closes once what it holds has been taken. Answers its controls. */
export function abrirFormulario<C extends string>(
  titulo: string,
  campos: Campos<C>,
  rotulo: string,
  enviar: Enviar<C>,
  iniciais?: Partial<Record<C, unknown>>,
  regras?: Parameters<typeof mostrarErrosNosCampos>[1],
): Readonly<Record<C, Controle>> {
  const { grade, controles, valores } = criarGrade(campos, iniciais);
  controles[campos[0]!.chave].autofocus = true;
  const fechar = abrirDialogo(titulo, grade, {
    rotulo,
    async acao() {
      await enviar(valores());
      fechar();
    },
  });
  mostrarErrosNosCampos(grade.closest('form')!, regras);
  return controles;
}
