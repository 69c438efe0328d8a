import { comPonto } from '../../../shared/escrita.js';
import type { BackupRestaurado, EstadoBackupAutomatico } from '../../../shared/store/backup.js';
import { confirmar, repetirSenha } from '../../base/dialogo.js';
import { btn, caixaDeMarcar, card, el } from '../../base/elementos.js';
import { plural } from '../../base/formatos.js';
import { ocupar, toast } from '../../base/mensagens.js';
import { mudar } from '../navegacao.js';
import { conferenciaDosDados } from './conferencia-dos-dados.js';

const SENHA_MINIMA = 12;

const DA_EQUIPE =
  'O escritório em equipe que este computador atende não entra no backup: para guardá-lo, feche o Vestorin e copie a pasta admin-integrado-laboratorio, que fica ao lado da pasta das cópias automáticas.';

/** What the last restore of this visit has left to be known. */
let daRestauracao = '';

const descreverRestauracao = ({ backupSeguranca, semMonitorados }: BackupRestaurado): string =>
  [
    ...(semMonitorados
      ? [
          'Este backup é de uma versão anterior: ele não traz os processos monitorados nem os alertas. Continuam os que estavam neste computador; confira-os em Pesquisas públicas.',
        ]
      : []),
    `O que havia antes da última restauração está guardado, com a senha dela, em ${backupSeguranca}`,
  ].join(' ');

const quando = (carimbo: string): string =>
  new Date(carimbo).toLocaleString('pt-BR', { dateStyle: 'short', timeStyle: 'short' });

const tamanho = (bytes: number): string => `${Math.max(1, Math.round(bytes / 1_000_000)).toLocaleString('pt-BR')} MB`;

/** Why there is no fresh copy, and since when; empty when there is one. */
function descreverFalha({ ultimo, falha }: EstadoBackupAutomatico): string {
  if (!falha) return '';
  const desde = ultimo ? ` Não há cópia nova desde ${quando(ultimo)}.` : '';
  return `A cópia automática de ${quando(falha.em)} falhou: ${comPonto(falha.motivo)}${desde}`;
}

/** Whether copies are being made, and when the last one was. */
const descreverCopias = ({ ativo, ultimo }: EstadoBackupAutomatico): string =>
  [
    ativo ? 'Ligadas nesta sessão.' : 'Desligadas: ative-as para ter uma cópia a cada quatro horas.',
    ultimo ? `Última cópia: ${quando(ultimo)}.` : 'Nenhuma cópia nesta sessão.',
  ].join(' ');

/** Backup files, automatic copies and the integrity check: the card that must also work on damaged data. */
export function cartaoDeBackup(): HTMLElement {
  const quadro = card('Backup e restauração — arquivo protegido por senha');
  const controles = el('fieldset');

  const senha = el('input');
  senha.type = 'password';
  senha.maxLength = 256;
  senha.autocomplete = 'off';
  senha.placeholder = 'Senha para proteger ou restaurar backup';
  const campoDaSenha = el('label', 'Senha do arquivo de backup', 'senha');
  campoDaSenha.append(senha);

  const { caixa: legado, rotulo: permissao } = caixaDeMarcar(
    'Permitir restauração de backup legado JSON sem criptografia (somente de origem confiável)',
  );

  const pedirSenha = (frase: string): void => {
    toast(frase, true);
    senha.focus();
  };
  /** Sends the typed password, which then doesn't stay on the screen. */
  const enviarSenha = (pedido: (digitada: string) => Promise<void>) =>
    ocupar(controles, () =>
      pedido(senha.value).finally(() => {
        senha.value = '';
      }),
    );
  const comSenha = (recusa: string, pedido: (digitada: string) => Promise<void>) => () =>
    senha.value.length < SENHA_MINIMA ? pedirSenha(recusa) : enviarSenha(pedido);
  /** For a password that new files will need. */
  const comSenhaNova = (recusa: string, pedido: (digitada: string) => Promise<void>) =>
    comSenha(recusa, async (digitada) => {
      const pergunta = 'Repita a senha. Sem ela, ninguém poderá restaurar o backup.';
      if (await repetirSenha(pergunta, digitada)) await pedido(digitada);
    });

  const exportar = comSenhaNova('Informe uma senha de backup de pelo menos 12 caracteres.', async (digitada) => {
    const resposta = await vestorin.exportarBackup(digitada);
    if (!('cancelado' in resposta)) toast('Backup criptografado gerado. Proteja sua senha.');
  });

  const verificar = comSenha('Informe a senha (12 caracteres ou mais).', async (digitada) => {
    const resposta = await vestorin.verificarBackup(digitada);
    if ('cancelado' in resposta) return;
    toast(`Backup válido. ${plural(resposta.processos, 'processo', 'processos')}. Nenhum dado foi substituído.`);
  });

  async function restaurar(): Promise<void> {
    if (!senha.value && !legado.checked) return pedirSenha('Informe a senha do arquivo de backup.');
    const pergunta = 'Restaurar irá substituir os dados locais. Foi feito um backup de segurança?';
    if (!(await confirmar(pergunta, 'Restaurar'))) return;
    await enviarSenha(async (digitada) => {
      const resposta = await vestorin.importarBackup(digitada, legado.checked);
      if ('cancelado' in resposta) return;
      daRestauracao = descreverRestauracao(resposta);
      await mudar('configuracoes');
      toast('Backup restaurado.');
    });
  }

  const ativar = comSenhaNova('Senha com pelo menos 12 caracteres obrigatória.', async (digitada) => {
    await vestorin.ativarBackupAutomatico(digitada);
    toast('Backup automático criptografado ativado para esta sessão.');
    mostrarCopias();
  });

  async function desativar(): Promise<void> {
    await vestorin.desativarBackupAutomatico();
    mostrarCopias();
    toast('Cópias automáticas desativadas.');
  }

  /** Whoever opens the page learns of the copies, and of failed ones, without asking. */
  const copias = el('p');
  const falhas = el('p', undefined, 'faixa mau');
  async function mostrarCopias(): Promise<void> {
    const estado = await vestorin.statusBackupAutomatico();
    copias.textContent = descreverCopias(estado);
    falhas.textContent = descreverFalha(estado);
    falhas.hidden = !estado.falha;
  }
  falhas.hidden = true;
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
  guardadas.hidden = true;
  vestorin
    .copiasDeRestauracao()
    .then(({ quantas, bytes, pasta }) => {
      guardadas.hidden = !quantas;
      guardadas.textContent = `Cada restauração guarda uma cópia do que havia antes dela: ${plural(quantas, 'cópia', 'cópias')}, ${tamanho(bytes)}, em ${pasta}. Apague as que não precisar mais.`;
    })
    .catch(() => undefined);

  async function abrirPasta(): Promise<void> {
    const falha = await vestorin.abrirPastaBackupAutomatico();
    if (falha) throw new Error(falha);
  }

  const pedir = (rotulo: string, pedido: () => Promise<void>) => btn(rotulo, () => ocupar(controles, pedido), '');
  const fileira = (...botoes: HTMLElement[]): HTMLElement => {
    const barra = el('div', undefined, 'toolbar');
    barra.append(...botoes);
    return barra;
  };
  controles.append(
    campoDaSenha,
    permissao,
    fileira(
      btn('Exportar backup protegido', exportar, 'primary'),
      btn('Restaurar backup', restaurar, ''),
      btn('Verificar arquivo de backup (sem restaurar)', verificar, ''),
    ),
    ...(daRestauracao ? [el('p', daRestauracao, 'faixa')] : []),
    guardadas,
    el('h3', 'Cópias automáticas'),
    copias,
    falhas,
    fileira(
      btn('Ativar cópias automáticas', ativar, ''),
      pedir('Desativar cópias', desativar),
      pedir('Abrir pasta das cópias', abrirPasta),
    ),
    el(
      'p',
      'Cópias locais: 1 ao ativar e depois a cada quatro horas, mantendo as sete mais recentes. Ative novamente a cada sessão. Guarde cópias também fora do computador.',
      'dica',
    ),
  );
  quadro.append(
    el(
      'p',
      'O backup será criptografado (AES-256-GCM) com uma senha de pelo menos 12 caracteres. Sem a senha, não será possível restaurá-lo. Guarde-a separadamente; não é armazenada no Vestorin.',
    ),
    daEquipe,
    controles,
    ...conferenciaDosDados(),
  );
  return quadro;
}
