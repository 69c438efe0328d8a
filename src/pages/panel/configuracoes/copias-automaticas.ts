/*
 * Words the state of the automatic copies for the backup card and runs the dialog that switches
 * them on. The wording functions only turn a state or a list of names into text; `ligarCopias`
 * talks to the application and calls `depois` once the copies are active, so that its caller can
 * refresh.
 */
import { comPonto } from '../../../shared/escrita.js';
import type { EstadoBackupAutomatico } from '../../../shared/store/backup.js';
import { criarCampo } from '../../base/campos.js';
import { abrirDialogo } from '../../base/dialogo.js';
import { el } from '../../base/elementos.js';
import { mostrarErrosNosCampos, recusar } from '../../base/erros-de-campo.js';
import { momento, plural } from '../../base/formatos.js';
import { toast } from '../../base/mensagens.js';

/** Why there is no fresh copy, and since when; empty when there is one. */
export function descreverFalha({ ultimaCopia, falha }: EstadoBackupAutomatico): string {
  if (!falha) return '';
  const desde = ultimaCopia ? ` Não há cópia nova desde ${momento(ultimaCopia)}.` : '';
  return `A cópia automática de ${momento(falha.em)} falhou: ${comPonto(falha.motivo)}${desde}`;
}

const NOMEADOS = 10;

export function nomearPerdidos(perdidos: readonly string[]): string {
  // Twelve names give 2, so ten are listed and a closing item counts the other two; with ten or
  // fewer there is no such item.
  const outros = perdidos.length - NOMEADOS;
  const nomes = [
    ...perdidos.slice(0, NOMEADOS),
    ...(outros > 0 ? [plural(outros, 'outro documento', 'outros documentos')] : []),
  ];
  return new Intl.ListFormat('pt-BR').format(nomes);
}

/** What the last backup lacks; empty when it is whole. */
export const descreverPerdidos = (perdidos: readonly string[]): string =>
  perdidos.length
    ? `O backup foi salvo sem ${nomearPerdidos(perdidos)}: o arquivo sumiu deste computador ou não pode ser lido. Um backup anterior pode tê-lo.`
    : '';

/**
 * Switches the automatic copies on. Their password is kept in no file, so each start of the application asks for it:
 * once where it opens the copies that are there, twice where it is new.
 */
export function ligarCopias({ ultimaCopia }: EstadoBackupAutomatico, depois: () => unknown): void {
  const comum = { tipo: 'password', colunas: 12, guardado: 'off' } as const;
  const ajuda = 'Com 12 caracteres ou mais. Guarde-a bem: sem ela, ninguém abre as cópias.';
  const { controle: senha, caixa } = criarCampo(
    {
      ...comum,
      chave: 'senha',
      rotulo: 'Senha das cópias',
      obrigatorio: true,
      minimo: 12,
      ...(!ultimaCopia && { ajuda }),
    },
    '',
  );
  const { controle: repetida, caixa: caixaDaRepetida } = criarCampo(
    { ...comum, chave: 'repetida', rotulo: 'Repita a senha' },
    '',
  );
  senha.autofocus = true;
  caixaDaRepetida.hidden = Boolean(ultimaCopia);
  const grade = el('div', undefined, 'campos');
  grade.append(caixa, caixaDaRepetida);

  const fechar = abrirDialogo('Ligar cópias automáticas', grade, {
    rotulo: 'Ligar',
    async acao() {
      // Without an earlier copy nothing is asked, and only the comparison of the two fields
      // decides.
      const conhecida = ultimaCopia && (await vestorin.abreCopiasAutomaticas(senha.value));
      if (!conhecida && repetida.value !== senha.value) {
        // A hidden second field means that the password was taken for the existing one and didn't
        // open the copies. The first refusal reveals the field; repeating the same password there
        // then makes it the new one.
        const [controle, frase] = caixaDaRepetida.hidden
          ? ([
              senha,
              'Não é a senha das últimas cópias. Corrija-a, ou repita-a para usar esta daqui em diante.',
            ] as const)
          : ([repetida, 'As senhas não são iguais.'] as const);
        caixaDaRepetida.hidden = false;
        recusar(controle, frase);
        return controle.focus();
      }
      await vestorin.ativarBackupAutomatico(senha.value);
      // Comes after activation, so a failure there leaves the dialog open with what was typed.
      fechar();
      await depois();
      toast('Cópias automáticas ligadas até o Vestorin fechar.');
    },
  });
  // Works only after `abrirDialogo` has placed the fields inside its form.
  mostrarErrosNosCampos(grade.closest('form')!);
}
