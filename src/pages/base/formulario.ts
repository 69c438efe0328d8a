import { campoRecusado } from '../../shared/recusa-de-campo.js';
import { mensagemDe } from '../../shared/texto.js';
import { type Campo, criarCampo } from './campos.js';
import { abrirDialogo } from './dialogo.js';
import { btn, el } from './elementos.js';
import { type Controle, mostrarErrosNosCampos, recusar } from './erros-de-campo.js';
import { ocupar } from './mensagens.js';
import { protegerRascunho } from './rascunho.js';

type Campos<C extends string> = readonly (Campo & { readonly chave: C })[];
type Valores<C extends string> = Readonly<Record<C, string>>;

function criarGrade<C extends string>(campos: Campos<C>, iniciais: Partial<Record<C, unknown>> = {}) {
  const grade = el('fieldset', undefined, 'campos');
  const controles = {} as Record<C, Controle>;
  for (const campo of campos) {
    const { controle, caixa } = criarCampo(campo, iniciais[campo.chave]);
    controles[campo.chave] = controle;
    grade.append(caixa);
  }
  /** Without the white space around them, which only a password means. */
  const valores = () =>
    Object.fromEntries(
      campos.map(({ chave, tipo }) => {
        const { value } = controles[chave];
        return [chave, tipo === 'password' ? value : value.trim()];
      }),
    ) as Record<C, string>;
  return { grade, controles, valores };
}

/**
 * Answers how to send what stays on its page, under a key: whoever sends it again, because no answer came, doesn't make it
 * twice. What stands there by now is another wish, once its user has read that the first one was granted.
 */
export function criarEnvio(deNovo = 'envie'): <T>(enviar: (chave: string) => Promise<T>) => Promise<T> {
  let chave = crypto.randomUUID();
  return async (enviar) => {
    const resposta = await enviar(chave).catch((erro) => {
      if (campoRecusado(erro)?.campo !== 'chave') throw erro;
      chave = crypto.randomUUID();
      throw new Error(`${mensagemDe(erro)} Para gravar também o que está escrito agora, ${deNovo} de novo.`);
    });
    chave = crypto.randomUUID();
    return resposta;
  };
}

/**
 * A form that stands on its page. It rests while what it holds is on its way, and keeps it.
 */
export function criarFormulario<C extends string>(
  campos: Campos<C>,
  rotulo: string,
  enviar: (valores: Valores<C>, chave: string) => Promise<unknown>,
) {
  const { grade, controles, valores } = criarGrade(campos);
  const formulario = el('form');
  const mandar = criarEnvio();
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
      await mandar((chave) => enviar(valores(), chave));
      guardado();
    });
  });
  mostrarErrosNosCampos(formulario);
  /** Says that what the fields hold now is no draft: nobody is asked about it on leaving. */
  const guardado = protegerRascunho(formulario);
  return { formulario, controles, valores, rodape, guardado };
}

/**
 * The same in a dialog, which closes once what it holds has been taken; what `enviar` answers runs after that, since a
 * form that stayed open would be sent again. Where it answers `false` nothing was taken. `mudados` is what was typed since the form was opened: a colleague may have
 * changed the rest meanwhile. Answers its controls.
 */
export function abrirFormulario<C extends string>(
  titulo: string,
  campos: Campos<C>,
  rotulo: string,
  enviar: (valores: Valores<C>, mudados: Valores<string>, chave: string) => Promise<unknown>,
  iniciais?: Partial<Record<C, unknown>>,
  regras?: Parameters<typeof mostrarErrosNosCampos>[1],
): Readonly<Record<C, Controle>> {
  const { grade, controles, valores } = criarGrade(campos, iniciais);
  controles[campos[0]!.chave].autofocus = true;
  const abertos = valores();
  const unica = crypto.randomUUID();
  // Who has written on for an hour keeps that. An amount, a deadline or a client must not be there twice.
  const comTexto = campos.some(({ chave }) => chave === 'texto');
  const mandar = comTexto ? criarEnvio('salve') : (enviar: (chave: string) => Promise<unknown>) => enviar(unica);
  const fechar = abrirDialogo(titulo, grade, {
    rotulo,
    async acao() {
      const escritos = valores();
      const mudados = Object.entries<string>(escritos).filter(([chave, valor]) => valor !== abertos[chave as C]);
      const depois = await mandar((chave) => enviar(escritos, Object.fromEntries(mudados), chave));
      if (depois === false) return;
      fechar();
      if (typeof depois === 'function') await depois();
    },
  });
  mostrarErrosNosCampos(grade.closest('form')!, regras);
  return controles;
}
