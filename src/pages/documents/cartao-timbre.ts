/*
 * Edits the letterhead of the documents, meaning logo, colour, name, contact and footer, beside a
 * preview that follows each change. The fields hold the text, while the logo lives in the variable
 * `logo`, changed only by `trocarLogo`; `desenharPrevia` and `salvar` read both. Nothing is stored
 * until the form is submitted. Name and contact fall back on the office's settings, and are saved
 * as "not set" while they match them.
 */
import { contatoDoEscritorio, type IdentidadeDocumentos, MAIOR_LOGO } from '../../shared/documents/identidade.js';
import { type ConfiguracaoEscritorio, nomeDoEscritorio } from '../../shared/store/escritorio.js';
import { rotular } from '../base/campos.js';
import { btn, card, el } from '../base/elementos.js';
import { mostrarErrosNosCampos } from '../base/erros-de-campo.js';
import { ocupar, tentar, toast } from '../base/mensagens.js';
import { protegerRascunho } from '../base/rascunho.js';
import { lerImagem } from './ler-imagem.js';
import { previaDoTimbre } from './previa-timbre.js';

function entrada(valor: string, exemplo: string, limite: number): HTMLInputElement {
  const campo = el('input');
  campo.value = valor;
  campo.placeholder = exemplo;
  // Kept as data and not as `maxlength`, so the browser itself doesn't cut what is typed.
  campo.dataset.limite = String(limite);
  return campo;
}

/** The letterhead of every document that leaves the office, and how it will look. */
export function cartaoDoTimbre(identidade: IdentidadeDocumentos, config: ConfiguracaoEscritorio): HTMLElement {
  let logo = identidade.logo;
  const doEscritorio = { nome: nomeDoEscritorio(config), contato: contatoDoEscritorio(config) };
  // An empty name stands for the one in the settings.
  const nome = entrada(identidade.nomeExibicao || doEscritorio.nome, 'Nome exibido no cabeçalho', 120);
  const cor = el('input');
  cor.type = 'color';
  cor.value = identidade.corPrimaria;
  // `??` and not `||`: null means that the settings are followed, while an empty string is a
  // contact somebody cleared on purpose and must stay blank.
  const contato = entrada(
    identidade.contatoCabecalho ?? doEscritorio.contato,
    'contato@escritorio.adv.br · (21) 99999-0000',
    180,
  );
  const rodape = entrada(identidade.observacaoRodape, 'Ex.: endereço ou área de atuação', 180);
  const arquivo = el('input');
  arquivo.type = 'file';
  arquivo.accept = 'image/png,image/jpeg';
  // Taking the logo away changes none of the fields, and would be lost without a question.
  const comLogo = el('input');
  comLogo.type = 'hidden';
  comLogo.value = logo ? 'sim' : '';
  const situacao = el('span', logo ? 'Logo escolhido.' : 'Sem logo.');
  situacao.setAttribute('role', 'status');

  const previa = el('div');
  function desenharPrevia(): void {
    // The preview fills gaps without touching the fields: a blank name shows the office's, and a
    // blank footer shows the contact or, if that is blank too, the address in the settings.
    const dados = {
      nome: nome.value.trim() || doEscritorio.nome,
      cor: cor.value,
      contato: contato.value.trim(),
      rodape: rodape.value.trim() || contato.value.trim() || config.enderecoPerfil,
      logo,
    };
    previa.replaceChildren(previaDoTimbre(dados));
  }

  function trocarLogo(novo: string | null, aviso: string): void {
    logo = novo;
    comLogo.value = logo ? 'sim' : '';
    situacao.textContent = aviso;
    desenharPrevia();
  }
  async function escolherLogo(): Promise<void> {
    const escolhido = arquivo.files?.[0];
    if (!escolhido) return;
    // Checked before the file is read. A refusal leaves `logo` as it was, and emptying the input
    // lets the same file be chosen again.
    if (escolhido.size > MAIOR_LOGO) {
      arquivo.value = '';
      throw new Error('O logo deve ter no máximo 1,8 MB.');
    }
    // `logo` changes only once the reading is done, so a file that can't be read leaves the
    // earlier one in place.
    trocarLogo(await lerImagem(escolhido), 'Novo logo: falta salvar.');
  }
  arquivo.addEventListener('change', () => tentar(escolherLogo));
  const remover = btn('Remover logo', () => {
    // Otherwise choosing the file just removed would be no change for the input, and nothing would
    // happen.
    arquivo.value = '';
    trocarLogo(null, 'Logo removido: falta salvar.');
  });

  const formulario = el('form');
  const controles = el('fieldset');
  const campos = el('div', undefined, 'campos');
  const campoDoLogo = rotular('Logo do escritório', 'logo', arquivo);
  const linhaDoLogo = el('div', undefined, 'toolbar');
  linhaDoLogo.append(situacao, remover);
  campoDoLogo.append(el('span', 'De preferência horizontal; PNG ou JPEG de até 1,8 MB.', 'dica'), linhaDoLogo);
  campos.append(
    rotular('Nome do escritório no documento', 'nomeExibicao', nome, 8),
    rotular('Cor', 'corPrimaria', cor, 4),
    rotular('Contato no cabeçalho', 'contatoCabecalho', contato),
    rotular('Texto do rodapé', 'observacaoRodape', rodape),
    campoDoLogo,
  );
  // A plain button inside a form submits it, so the click and the Enter key both end in the
  // `submit` listener below.
  controles.append(campos, comLogo, el('button', 'Salvar identidade visual', 'btn primary'));
  formulario.append(controles);
  formulario.addEventListener('input', desenharPrevia);
  mostrarErrosNosCampos(formulario);
  const guardado = protegerRascunho(formulario);

  /** What is as in the settings goes on following them. */
  async function salvar(): Promise<void> {
    // With `Silva Advocacia` in both settings and field, an empty name is saved, and a later
    // change in the settings reaches the documents. For the contact null does this, since an empty
    // string means blank there.
    await vestorin.salvarIdentidadeDocumentos({
      nomeExibicao: nome.value.trim() === doEscritorio.nome ? '' : nome.value,
      corPrimaria: cor.value,
      logo,
      contatoCabecalho: contato.value.trim() === doEscritorio.contato ? null : contato.value,
      observacaoRodape: rodape.value,
    });
    // The file input is emptied before `guardado` runs, so the state taken as saved has no file
    // waiting. If saving fails none of this happens, and the changes still count as unsaved.
    arquivo.value = '';
    situacao.textContent = logo ? 'Logo salvo.' : 'Sem logo.';
    guardado();
    toast('Identidade visual salva.');
  }
  formulario.addEventListener('submit', (evento) => {
    // Without this the browser would send the form itself and load the page again.
    evento.preventDefault();
    ocupar(controles, salvar);
  });

  const quadro = card('Identidade visual dos documentos');
  const lados = el('div', undefined, 'timbre');
  lados.append(formulario, previa);
  quadro.append(el('p', 'Cabeçalho e rodapé dos documentos.', 'dica'), lados);
  // Draws the first preview, as the listeners act only on later changes.
  desenharPrevia();
  return quadro;
}
