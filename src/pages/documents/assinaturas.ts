/*
 * Lets the owner make one signature image in three ways, save it after a confirmation, and see or
 * delete the saved one. The preparing card keeps its state in a drawing board, an attached image
 * and the form fields; the chosen mode decides which of them is shown and which one `salvar`
 * takes. After a save the card calls `aoMudar`, which here is `mostrar`, so that the second card
 * is read again from `vestorin` and not guessed from what was sent.
 */
import { diaDoCarimbo } from '../../shared/datas.js';
import { MAIOR_ASSINATURA } from '../../shared/documents/identidade.js';
import { inscricaoNaOab, UFS } from '../../shared/identificadores.js';
import { rotular } from '../base/campos.js';
import { confirmar, retrato } from '../base/dialogo.js';
import { btn, card, el, selectOptions, vazio } from '../base/elementos.js';
import { fmtDate } from '../base/formatos.js';
import { tentar, toast } from '../base/mensagens.js';
import { protegerRascunho } from '../base/rascunho.js';
import { estado } from '../panel/estado.js';
import { lerImagem } from './ler-imagem.js';
import { criarQuadro } from './quadro-de-desenho.js';

type Modo = 'gerar' | 'desenhar' | 'imagem';
const MODOS: readonly (readonly [Modo, string])[] = [
  ['gerar', 'Gerar imagem com nome e OAB'],
  ['desenhar', 'Desenhar com mouse ou toque'],
  ['imagem', 'Anexar imagem PNG ou JPEG'],
];

/** A registration in its parts, however it is written; without its state there are none. */
function partesDaInscricao(oab: string) {
  // Works on the normalised form: `OAB/RJ 123.456` gives `uf` RJ and `numero` 123456, as dots and
  // hyphens are dropped. Without a match `uf` is undefined and `numero` is empty, which callers
  // use as the sign that nothing was recognised.
  const [, uf, numero = ''] = /^OAB\/(..) (.+)$/.exec(inscricaoNaOab(oab)) ?? [];
  return { uf, numero: numero.replace(/[.-]/g, '') };
}

/** The card in which a signature is made; `aoMudar` follows whatever was saved or deleted. */
function cartaoDePreparo(aoMudar: () => Promise<void>): HTMLElement {
  const modo = selectOptions(el('select'), MODOS);
  // The mode is handed over as a function because it changes after the board is made.
  const quadro = criarQuadro(() => modo.value === 'desenhar');
  let anexada = '';

  const nome = el('input');
  nome.value = estado.dados.config.nomePerfil;
  const doPerfil = partesDaInscricao(estado.dados.config.oab);
  const numero = el('input');
  numero.maxLength = 20;
  numero.value = doPerfil.numero;
  numero.placeholder = '123456';
  const uf = selectOptions(
    el('select'),
    [...UFS].map((sigla) => [sigla, sigla] as const),
    doPerfil.uf ?? 'RJ',
  );
  const campos = el('div', undefined, 'campos');
  campos.append(
    rotular('Nome completo', 'nomeAssinatura', nome, 6),
    rotular('Inscrição na OAB', 'oabAssinatura', numero, 4),
    rotular('UF', 'ufAssinatura', uf, 2),
  );
  const arquivo = el('input');
  arquivo.type = 'file';
  arquivo.accept = 'image/png,image/jpeg';
  const campoDoArquivo = rotular('Imagem da assinatura', 'arquivoAssinatura', arquivo);
  const previa = el('img', undefined, 'area-de-assinatura');
  previa.alt = 'Imagem escolhida';

  /** As it is typed, which may be with its state. */
  const inscricao = () =>
    [numero.value, `${numero.value.trim()}/${uf.value}`].map(partesDaInscricao).find((partes) => partes.uf);
  function escreverNome(): void {
    // `inscricao` tries the number as typed, then with the picked state added: `123456` with RJ
    // becomes `123456/RJ`. The first that yields a state wins, so a state typed in the field goes
    // before the picker. With neither, a placeholder is written.
    const { uf: seccional, numero: inscrito } = inscricao() ?? { uf: uf.value, numero: 'NÚMERO' };
    quadro.escrever(nome.value.trim().slice(0, 55) || 'Seu nome', `OAB/${seccional} ${inscrito}`);
  }
  campos.addEventListener('input', escreverNome);

  function anexar(imagem: string): void {
    anexada = imagem;
    previa.src = imagem;
    previa.hidden = !imagem;
  }
  function trocarModo(): void {
    // Every change of mode starts empty, so a drawing or an attachment can't be saved under
    // another mode.
    quadro.limpar();
    anexar('');
    // With the input emptied, choosing the same file again counts as a change and is read again.
    arquivo.value = '';
    campos.hidden = modo.value !== 'gerar';
    campoDoArquivo.hidden = modo.value !== 'imagem';
    quadro.tela.hidden = modo.value === 'imagem';
    limpar.hidden = modo.value !== 'desenhar';
    if (modo.value === 'gerar') escreverNome();
  }
  const limpar = btn('Limpar desenho', quadro.limpar, '');
  modo.addEventListener('change', trocarModo);

  async function lerArquivo(): Promise<void> {
    const escolhido = arquivo.files?.[0];
    if (!escolhido) return;
    if (escolhido.size > MAIOR_ASSINATURA) {
      arquivo.value = '';
      throw new Error('A imagem passa de 1,5 MB.');
    }
    anexar(await lerImagem(escolhido));
    toast('Imagem escolhida: falta salvar.');
  }
  arquivo.addEventListener('change', () => tentar(lerArquivo));

  const PREPARAR: Record<Modo, () => string> = {
    gerar() {
      // One to eight digits and perhaps a capital letter: `123456` and `123456A` pass. A
      // registration with no recognised state gives an empty string here and is refused.
      if (!nome.value.trim() || !/^\d{1,8}[A-Z]?$/.test(inscricao()?.numero ?? '')) {
        throw new Error('Informe o nome e a inscrição na OAB.');
      }
      // Drawn again just before it is exported, so the image holds what the fields say now.
      escreverNome();
      return quadro.imagem();
    },
    desenhar() {
      if (!quadro.riscado()) throw new Error('Desenhe antes de salvar.');
      return quadro.imagem();
    },
    imagem() {
      if (!anexada) throw new Error('Escolha uma imagem PNG ou JPEG.');
      return anexada;
    },
  };
  async function salvar(): Promise<void> {
    // Made before the question is asked: a missing name or drawing stops here with its message,
    // and what gets saved is the image as it stood at the click.
    const imagem = PREPARAR[modo.value as Modo]();
    const pergunta = 'Salvar esta imagem como sua assinatura?';
    if (!(await confirmar(pergunta, 'Salvar'))) return;
    await vestorin.salvarAssinatura(imagem);
    // Comes only after the save went through, so a failed one leaves the draft unsaved.
    guardado();
    await aoMudar();
    toast('Assinatura salva.');
  }
  const cartao = card('Nova imagem');
  const acoes = el('div', undefined, 'toolbar');
  acoes.append(
    btn('Salvar minha assinatura', () => tentar(salvar), 'primary'),
    limpar,
  );
  cartao.append(
    el('p', 'É só uma imagem: não vale como assinatura eletrônica.', 'dica'),
    rotular('Como fazer', 'modoAssinatura', modo),
    campos,
    campoDoArquivo,
    quadro.tela,
    previa,
    acoes,
  );
  // Needs `limpar` and the fields above to exist, and runs before the draft is protected so that
  // the name written on the board belongs to the starting state.
  trocarModo();
  // The drawing and the attached image are no form fields, so they are added to the snapshot by
  // hand. An untouched board adds nothing.
  const guardado = protegerRascunho(
    cartao,
    () => retrato(campos) + anexada + (quadro.riscado() ? quadro.imagem() : ''),
  );
  return cartao;
}

/** Where the owner makes the signature that documents can show. */
export async function renderAssinaturas(area: HTMLElement): Promise<void> {
  const situacao = el('div', undefined, 'area');
  const cadastrada = card('Assinatura salva');
  cadastrada.append(situacao);
  async function excluir(): Promise<void> {
    if (!(await confirmar('Excluir a imagem da sua assinatura?', 'Excluir', 'danger'))) return;
    await vestorin.excluirAssinatura();
    await mostrar();
    toast('Assinatura excluída.');
  }
  async function mostrar(): Promise<void> {
    // Only the first of the list is shown; an empty list leads to the message that there is none.
    const [assinatura] = await vestorin.listarAssinaturas();
    if (!assinatura) return situacao.replaceChildren(vazio('Nenhuma ainda.'));
    const salva = fmtDate(diaDoCarimbo(assinatura.atualizadoEm));
    situacao.replaceChildren(
      el('p', `Salva em ${salva}. Marque no Gerador de documentos se ela entra no arquivo.`),
      btn('Excluir minha assinatura', () => tentar(excluir), 'danger'),
    );
  }
  area.classList.add('assinaturas');
  area.append(cartaoDePreparo(mostrar), cadastrada);
  // The cards are already on the page, so a new signature can be prepared even when this reading
  // fails.
  await tentar(mostrar);
}
