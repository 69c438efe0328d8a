/*
 * Shows the key for an authenticator, offers to copy it, and takes the first code made from it.
 * What happens with that code is up to the caller's `ativar`.
 */
import { criarCampo } from '../base/campos.js';
import { abrirDialogo } from '../base/dialogo.js';
import { btn, el } from '../base/elementos.js';
import { mostrarErrosNosCampos } from '../base/erros-de-campo.js';
import { copiarTexto, toast } from '../base/mensagens.js';
import { CODIGO } from './passo.js';

/** A secret beside the button that copies it. */
export function comCopia(segredo: HTMLElement, rotulo: string, nome: string): HTMLElement {
  // `textContent` joins the text of all spans inside, so a key shown in groups is copied as one
  // unbroken string.
  const copiar = () => copiarTexto(segredo.textContent!, () => toast(`${nome}: copiado.`));
  const caixa = el('div', undefined, 'com-segredo');
  caixa.append(segredo, btn(rotulo, copiar, ''));
  return caixa;
}

const NO_APLICATIVO =
  'No aplicativo, adicione uma conta e escolha digitar a chave. Se ele perguntar, o tipo é “baseada em tempo”.';

interface Cadastro {
  titulo: string;
  agora: string;
  texto: string;
  rotulo: string;
  ativar(codigo: string): Promise<unknown>;
}

/** Has the secret put into an authenticator, and the first code of it typed. */
export function abrirCadastroDoSegredo(segredo: string, { titulo, agora, texto, rotulo, ativar }: Cadastro): void {
  // Cuts the key into groups of four for reading: ten characters give groups of 4, 4 and 2. An
  // empty key matches nothing, hence the fallback to an empty list.
  const grupos = segredo.match(/.{1,4}/g) ?? [];
  const chave = el('code', undefined, 'segredo');
  // Spaces between the groups would be copied along.
  chave.append(...grupos.map((grupo) => el('span', grupo)));
  const { controle, caixa } = criarCampo(CODIGO, undefined);
  controle.autofocus = true;
  const conteudo = el('div', undefined, 'area');
  conteudo.append(
    el('b', agora),
    el('p', texto, 'dica'),
    comCopia(chave, 'Copiar chave', 'Chave'),
    el('p', NO_APLICATIVO, 'dica'),
    caixa,
  );
  const fechar = abrirDialogo(titulo, conteudo, {
    rotulo,
    perda: 'A chave não será mostrada de novo. Fechar sem concluir?',
    async acao() {
      // Closing comes after success. A refused code throws here and skips `fechar`, so the key,
      // which isn't shown again, isn't lost.
      await ativar(controle.value);
      fechar();
    },
  });
  mostrarErrosNosCampos(controle.form!);
}
