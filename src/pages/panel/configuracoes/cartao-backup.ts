/*
 * Builds the backup card of the settings page: saving, restoring and checking a backup file, and
 * the state of the automatic copies. The file actions share one password field, and all of them
 * run through `enviarSenha`, which empties it afterwards. Status, team notice and stored restore
 * copies are asked for without waiting, so the card is returned at once and those lines fill in
 * later. `daRestauracao` lives outside the card, because a restore has to leave its message for
 * the card that is built next.
 */
import type { BackupRestaurado, EstadoBackupAutomatico } from '../../../shared/store/backup.js';
import { confirmar, repetirSenha } from '../../base/dialogo.js';
import { btn, caixaDeMarcar, card, el } from '../../base/elementos.js';
import { momento, plural } from '../../base/formatos.js';
import { ocupar, tentar, toast } from '../../base/mensagens.js';
import { atualizarPagina } from '../pagina-aberta.js';
import { conferenciaDosDados } from './conferencia-dos-dados.js';
import { descreverFalha, descreverPerdidos, ligarCopias, nomearPerdidos } from './copias-automaticas.js';

/**
 * Eleven characters are refused and twelve pass. The sentences shown to the user spell the number
 * out, so they have to change along with it.
 */
const SENHA_MINIMA = 12;

const DA_EQUIPE =
  'O escritório em equipe que este computador atende não entra no backup: para guardá-lo, feche o Vestorin e copie a pasta admin-integrado-laboratorio, que fica ao lado da pasta das cópias automáticas.';

/** What the last restore of this visit has left to be known. */
let daRestauracao = '';

const descreverRestauracao = ({ backupSeguranca, semMonitorados, perdidos }: BackupRestaurado): string =>
  [
    ...(perdidos.length ? [`Este backup foi salvo sem ${nomearPerdidos(perdidos)}.`] : []),
    ...(semMonitorados
      ? [
          'Este backup é de uma versão anterior, sem os processos monitorados e as novidades. Continuam os que estavam neste computador: confira-os em Pesquisas públicas.',
        ]
      : []),
    `O que havia antes da última restauração está guardado, com a senha dela, em ${backupSeguranca}`,
  ].join(' ');

/**
 * Counts decimal megabytes and never goes below one: 400,000 bytes round to 0 and show as 1 MB,
 * while 2,600,000 show as 3 MB.
 */
const tamanho = (bytes: number): string => `${Math.max(1, Math.round(bytes / 1_000_000)).toLocaleString('pt-BR')} MB`;

/** Whether copies are being made, and when the last one was. */
const descreverCopias = ({ ativo, ultimaCopia }: EstadoBackupAutomatico): string =>
  `${ativo ? 'Ligadas' : 'Desligadas'}. ${ultimaCopia ? `Última cópia: ${momento(ultimaCopia)}.` : 'Ainda não há nenhuma cópia.'}`;

/** Backup files, automatic copies and the integrity check: the card that must also work on damaged data. */
export function cartaoDeBackup(): HTMLElement {
  const quadro = card('Backup');
  // Holds the password field and every backup button, so `ocupar` gets them as one group while a
  // file action runs.
  const controles = el('fieldset');

  const fileira = (...botoes: HTMLElement[]): HTMLElement => {
    const barra = el('div', undefined, 'toolbar');
    barra.append(...botoes);
    return barra;
  };

  const senha = el('input');
  senha.type = 'password';
  senha.maxLength = 256;
  senha.autocomplete = 'off';
  const campoDaSenha = el('label', 'Senha do arquivo de backup', 'senha');
  campoDaSenha.append(senha);

  const { caixa: legado, rotulo: permissao } = caixaDeMarcar('Aceitar backup antigo, sem senha');

  const pedirSenha = (frase: string): void => {
    toast(frase, true);
    senha.focus();
  };
  /** Sends the typed password, which then doesn't stay on the screen. */
  const enviarSenha = (pedido: (digitada: string) => Promise<void>) =>
    ocupar(controles, () =>
      pedido(senha.value).finally(() => {
        // Runs after success, cancellation and failure alike. The request got the text as an
        // argument, so emptying the field doesn't touch it.
        senha.value = '';
      }),
    );
  // Wraps an action into a click handler: the length is measured at each click, and a short
  // password never reaches the action.
  const comSenha = (pedido: (digitada: string) => Promise<void>) => () =>
    senha.value.length < SENHA_MINIMA ? pedirSenha('A senha tem 12 caracteres ou mais.') : enviarSenha(pedido);

  const exportar = comSenha(async (digitada) => {
    const pergunta = 'Repita a senha. Sem ela, ninguém poderá restaurar o backup.';
    if (!(await repetirSenha(pergunta, digitada))) return;
    const resposta = await vestorin.exportarBackup(digitada);
    if ('cancelado' in resposta) return;
    // An empty list hides the notice, so a complete backup also clears what an earlier, incomplete
    // one left there.
    mostrarPerdidos(resposta.perdidos);
    toast('Backup salvo. Guarde bem a senha.');
  });

  const verificar = comSenha(async (digitada) => {
    const resposta = await vestorin.verificarBackup(digitada);
    if ('cancelado' in resposta) return;
    const { perdidos } = resposta;
    const processos = plural(resposta.processos, 'processo', 'processos');
    toast(
      perdidos.length
        ? `Este backup abre e tem ${processos}, mas foi salvo sem ${nomearPerdidos(perdidos)}.`
        : `Este backup está inteiro e tem ${processos}.`,
    );
  });

  // Doesn't go through `comSenha`, because the minimum length holds only when the box for old
  // backups is marked. Otherwise any password that isn't empty goes on, and an eight-character one
  // is left for the import to judge.
  async function restaurar(): Promise<void> {
    // What is replaced is kept under a password, also when the backup has none.
    if (legado.checked && senha.value.length < SENHA_MINIMA) {
      return pedirSenha('Crie uma senha de 12 caracteres ou mais: os dados atuais ficam guardados com ela.');
    }
    if (!senha.value) return pedirSenha('Informe a senha do backup.');
    const pergunta = 'Restaurar troca os dados deste computador pelos do backup. Os atuais ficam guardados.';
    if (!(await confirmar(pergunta, 'Restaurar'))) return;
    await enviarSenha(async (digitada) => {
      const resposta = await vestorin.importarBackup(digitada, legado.checked);
      if ('cancelado' in resposta) return;
      // Has to be set before the page is refreshed: a new card reads it while it is being built,
      // and would miss it otherwise. A cancelled import returns earlier and keeps the message of
      // the previous restore.
      daRestauracao = descreverRestauracao(resposta);
      // A long restore may end when its user is on another page already.
      await atualizarPagina();
      toast('Backup restaurado.');
    });
  }

  async function desligar(): Promise<void> {
    await vestorin.desativarBackupAutomatico();
    // Asks for the state again after switching off, so the text and the button come from the
    // answer and not from an assumption.
    await mostrarCopias();
    toast('Cópias automáticas desligadas.');
  }

  const semArquivo = el('p', undefined, 'faixa');
  // Serves both a manual backup and the status of the automatic copies; whichever reported last
  // decides what the notice says.
  function mostrarPerdidos(perdidos: readonly string[]): void {
    semArquivo.hidden = !perdidos.length;
    semArquivo.textContent = descreverPerdidos(perdidos);
  }

  /** Whoever opens the page learns of the copies, and of failed ones, without asking. */
  const copias = el('p');
  const chave = fileira();
  const falhas = el('p', undefined, 'faixa mau');
  async function mostrarCopias(): Promise<void> {
    const estado = await vestorin.statusBackupAutomatico();
    copias.textContent = descreverCopias(estado);
    falhas.textContent = descreverFalha(estado);
    falhas.hidden = !estado.falha;
    mostrarPerdidos(estado.perdidos);
    // Must be read before the buttons are replaced: removing the focused button takes the focus
    // out of `chave`, and the answer would then be false every time.
    const noFoco = chave.contains(document.activeElement);
    chave.replaceChildren(
      estado.ativo
        ? btn('Desligar cópias automáticas', () => tentar(desligar), '')
        : btn('Ligar cópias automáticas', () => ligarCopias(estado, mostrarCopias), ''),
      btn('Abrir pasta das cópias', () => tentar(abrirPasta), ''),
    );
    // The first button is the new on/off switch, so keyboard users stay where they were. Two
    // buttons were just put in, so the query finds one.
    if (noFoco) chave.querySelector('button')!.focus();
  }
  falhas.hidden = true;
  semArquivo.hidden = true;
  // A status that can't be read leaves the text empty and the notices hidden, and the rest of the
  // card still works.
  mostrarCopias().catch(() => undefined);

  /** The office of a team has a service that writes its own files, also while this copy is being made. */
  const daEquipe = el('p', DA_EQUIPE, 'dica');
  daEquipe.hidden = true;
  vestorin
    .adminLocalInfo()
    .then(({ temProprietarioAtivo }) => {
      daEquipe.hidden = !temProprietarioAtivo;
    })
    .catch(() => undefined);

  const guardadas = el('p', undefined, 'dica');
  // Stays hidden if the request fails. Without a restore in this visit one stored copy is enough
  // to show the line (1 < 1 is false); after a restore it takes two.
  guardadas.hidden = true;
  vestorin
    .copiasDeRestauracao()
    .then(({ quantas, bytes, pasta }) => {
      // The only one is named above, right after the restore.
      guardadas.hidden = quantas < (daRestauracao ? 2 : 1);
      guardadas.textContent = `Cada restauração guarda uma cópia do que havia antes dela: ${plural(quantas, 'cópia', 'cópias')}, ${tamanho(bytes)}, em ${pasta}. Apague as que não precisar mais.`;
    })
    .catch(() => undefined);

  // The call reports failure as text instead of rejecting, so a non-empty answer is thrown for
  // `tentar` to handle.
  async function abrirPasta(): Promise<void> {
    const falha = await vestorin.abrirPastaBackupAutomatico();
    if (falha) throw new Error(falha);
  }

  controles.append(
    el('h3', 'Cópias automáticas'),
    copias,
    falhas,
    semArquivo,
    chave,
    el(
      'p',
      'Uma cópia a cada quatro horas, com o Vestorin aberto; ficam as sete últimas. Guarde outra fora deste computador. A senha não fica guardada: ligue as cópias de novo depois de abrir o Vestorin.',
      'dica',
    ),
    el('h3', 'Arquivo de backup'),
    campoDaSenha,
    fileira(
      btn('Salvar backup', exportar, ''),
      btn('Restaurar backup', restaurar, ''),
      btn('Conferir um backup', verificar, ''),
    ),
    permissao,
    ...(daRestauracao ? [el('p', daRestauracao, 'faixa')] : []),
    guardadas,
  );
  quadro.append(controles, daEquipe, ...conferenciaDosDados());
  return quadro;
}
