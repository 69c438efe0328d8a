/*
 * Holds the two dialogs by which a lawyer's access to a court's system is kept: one for its data
 * and password, one for its certificate. Both hand their input to the `vestorin` bridge and, once
 * that has succeeded, close, wait for `aoMudar` so that the caller can catch up, and confirm with
 * a toast. Neither shows a stored password; the fields for it start empty.
 */
import type { AcessoMNI } from '../../../shared/research/mni.js';
import type { TribunalListado } from '../../../shared/research/tribunais.js';
import { rotular } from '../../base/campos.js';
import { abrirDialogo } from '../../base/dialogo.js';
import { btn, el, selectOptions } from '../../base/elementos.js';
import { tentar, toast } from '../../base/mensagens.js';

type AoMudar = () => Promise<void>;

/**
 * STJ and TST are let in by name in the filter below, besides the courts of these branches.
 */
const RAMOS: readonly TribunalListado['ramo'][] = ['estadual', 'federal', 'trabalho'];

/** The courts whose systems may take a lawyer's access, by their alias. */
async function tribunaisComAcesso(): Promise<[alias: string, rotulo: string][]> {
  // The alias is the court's abbreviation in lower case, as in `tjrj` for TJRJ. The form compares
  // it with the saved alias to preselect a court.
  const tribunais = await vestorin.tribunaisListar();
  return tribunais
    .filter(({ ramo, sigla }) => RAMOS.includes(ramo) || sigla === 'STJ' || sigla === 'TST')
    .map(({ sigla }) => [sigla.toLowerCase(), sigla]);
}

function entrada(propriedades: Partial<HTMLInputElement>): HTMLInputElement {
  // The given properties come last, so a field could still turn autocomplete on again.
  return Object.assign(el('input'), { autocomplete: 'off', ...propriedades });
}

/** Opens the form of a new access, or of one to change: what stays empty there stays as it is. */
export async function editarAcesso(aoMudar: AoMudar, acesso?: AcessoMNI, alias = 'tjrj'): Promise<void> {
  // The list is awaited before the dialog opens; if it fails, no form appears. The saved alias is
  // preselected first, then the one passed in, then `tjrj`.
  const tribunal = selectOptions(el('select'), await tribunaisComAcesso(), acesso?.alias ?? alias);
  const rotulo = entrada({ maxLength: 60, value: acesso?.rotulo ?? '' });
  const endereco = entrada({
    type: 'url',
    placeholder: 'https://pje.tribunal.jus.br/pje/intercomunicacao',
    value: acesso?.endereco ?? '',
  });
  // The saved user stands here as a placeholder and not as a value: an untouched field is sent
  // empty, which means keep it. Filling in the value would lose that distinction.
  const cpf = entrada({ maxLength: 14, inputMode: 'numeric', placeholder: acesso?.usuario ?? '000.000.000-00' });
  const senha = entrada({ type: 'password', maxLength: 256 });

  const campos = el('div', undefined, 'campos');
  campos.append(
    rotular('Tribunal', 'mni-tribunal', tribunal, 4),
    rotular('Nome do acesso (ex.: TJRJ — PJe 1º grau)', 'mni-rotulo', rotulo, 8),
    rotular('Endereço do serviço do tribunal (MNI)', 'mni-endereco', endereco),
    el(
      'p',
      'O tribunal o publica em “Acesso automatizado por sistemas externos”. Em geral termina em /pje/intercomunicacao (PJe) ou em /eproc/ws/controlador_ws.php?srv=intercomunicacao2.2 (eproc); no TJGO é https://projudi.tjgo.jus.br/IntercomunicacaoService.',
      'dica largo',
    ),
    rotular('CPF do advogado', 'mni-cpf', cpf, 6),
    rotular(
      acesso ? 'Nova senha (deixe em branco para manter)' : 'Senha do sistema do tribunal',
      'mni-senha',
      senha,
      6,
    ),
  );
  const nota = el(
    'p',
    'Alguns tribunais pedem que o CPF seja credenciado antes. Depois de salvar, use “Testar conexão”.',
    'dica largo',
  );
  campos.append(nota);
  // `acao` uses `fechar` before its assignment is read in the text, but runs only when the button
  // is pressed, after `abrirDialogo` has returned.
  const fechar = abrirDialogo(acesso ? 'Editar acesso' : 'Novo acesso a um tribunal', campos, {
    rotulo: 'Salvar',
    async acao() {
      // A new access has no `id`, and that is what tells it from a change. A blank name falls back
      // on the text of the chosen court, such as "TJRJ".
      await vestorin.mniSalvar({
        id: acesso?.id,
        alias: tribunal.value,
        rotulo: rotulo.value.trim() || tribunal.selectedOptions[0]?.text,
        endereco: endereco.value,
        usuario: cpf.value,
        senha: senha.value,
      });
      // Reached only when saving succeeded. A rejection leaves the form open with what was typed,
      // so that it can be corrected.
      senha.value = '';
      fechar();
      await aoMudar();
      toast('Acesso salvo.');
    },
  });
}

/** Opens the dialog where an access gets its certificate, or loses it. */
export function editarCertificado(aoMudar: AoMudar, { id, rotulo, certificado }: AcessoMNI): void {
  const senha = entrada({ type: 'password', maxLength: 256, placeholder: 'Senha do certificado (se houver)' });
  const conteudo = el('div', undefined, 'campos');
  conteudo.append(
    el('p', 'Só quando o tribunal exigir. Tokens e cartões (A3) não servem.', 'dica largo'),
    rotular('Senha do certificado', 'mni-certificado', senha),
  );
  // Shared by removal and upload, so that both close the dialog before the caller refreshes.
  async function concluir(): Promise<void> {
    fechar();
    await aoMudar();
  }
  const remover = () =>
    tentar(async () => {
      // The third argument asks for removal; the password plays no part in it.
      await vestorin.mniCertificado(id, '', true);
      await concluir();
    });
  // Offered only where a certificate is already stored.
  if (certificado) conteudo.append(btn('Remover certificado', remover, 'danger'));
  const fechar = abrirDialogo(`Certificado digital A1 — ${rotulo}`, conteudo, {
    rotulo: 'Escolher arquivo .pfx/.p12',
    async acao() {
      // Read first, then cleared, so the field doesn't hold the password while the call is
      // pending. After a cancelled choice it must therefore be typed again.
      const digitada = senha.value;
      senha.value = '';
      const resposta = await vestorin.mniCertificado(id, digitada);
      // Cancelling changed nothing: there is no refresh and no toast, and the dialog isn't closed
      // here.
      if ('cancelado' in resposta) return;
      await concluir();
      toast('Certificado salvo.');
    },
  });
}
