import { LIMITES_DA_REVISAO } from '../../shared/documents/ia.js';
import { rotular } from '../base/campos.js';
import { btn, caixaDeMarcar, card, el, selectOptions } from '../base/elementos.js';
import { tentar, toast } from '../base/mensagens.js';
import { criarAnalise } from './analise-ia.js';

/** What the page offers to do with a text, in the order of its picker. */
const MODOS = {
  revisao: {
    rotulo: '1. Revisar documento',
    linhas: 12,
    exemplo: 'Cole aqui o texto de um documento jurídico para revisão.',
  },
  jurisprudencia: {
    rotulo: '2. Verificar jurisprudência',
    linhas: 5,
    exemplo: 'Informe a referência da decisão (tribunal, número e data, quando houver).',
  },
  pesquisa: {
    rotulo: '3. Pesquisar direito na internet',
    linhas: 5,
    exemplo: 'Digite um tema jurídico público, sem informações de clientes.',
  },
};
type Modo = keyof typeof MODOS;

/** Nobody should believe that a whole document was reviewed when only its beginning was. */
const avisarCorte = (limite: number) =>
  toast(`O texto passa do limite: só os primeiros ${limite.toLocaleString('pt-BR')} caracteres ficaram aqui.`, true);

/** A text field that takes so many characters, and says when a text that was pasted has more. */
function criarTexto(): HTMLTextAreaElement {
  const texto = el('textarea');
  texto.addEventListener('paste', ({ clipboardData }) => {
    const colado = clipboardData?.getData('text').length ?? 0;
    const substituido = texto.selectionEnd - texto.selectionStart;
    if (texto.value.length - substituido + colado > texto.maxLength) avisarCorte(texto.maxLength);
  });
  return texto;
}

/** Reviews a document, checks case law, and searches the law, with a language model. */
export function renderAssistente(area: HTMLElement): void {
  const modo = selectOptions(
    el('select'),
    Object.entries(MODOS).map(([valor, { rotulo }]) => [valor, rotulo]),
  );
  const texto = criarTexto();
  const arquivo = el('p', 'Nenhum arquivo selecionado.', 'dica');
  const importar = btn('Importar Word / PDF', () => tentar(importarArquivo), '');
  const minuta = selectOptions(el('select'), [['', 'Nenhuma minuta selecionada']]);
  const doArquivo = el('div', undefined, 'botoes');
  doArquivo.append(importar, arquivo);
  const soNaRevisao = [rotular('Usar texto de uma minuta já cadastrada', 'minuta', minuta), doArquivo];
  const { caixa: consentiu, rotulo: consentimento } = caixaDeMarcar(
    'Autorizo o envio do texto informado ao provedor externo de IA, sujeito a cobrança por uso. Para pesquisas públicas, não incluirei dados pessoais ou confidenciais.',
  );

  function porTexto(inteiro: string): void {
    texto.value = inteiro.slice(0, texto.maxLength);
    if (inteiro.length >= texto.maxLength) avisarCorte(texto.maxLength);
  }
  async function importarArquivo(): Promise<void> {
    const documento = await vestorin.revisorImportar();
    if ('cancelado' in documento) return;
    porTexto(documento.texto);
    arquivo.textContent = `Carregado: ${documento.nome} (${documento.formato}). Nenhum arquivo foi modificado.`;
  }

  // Without them a text can still be pasted.
  vestorin
    .listarMinutas()
    .then((minutas) => {
      selectOptions(
        minuta,
        minutas.map(({ id, titulo, versao }) => [id, `${titulo || 'Minuta'} · v${versao || 1}`]),
      );
      minuta.addEventListener('change', () => {
        const escolhida = minutas.find(({ id }) => id === minuta.value);
        if (escolhida) porTexto(escolhida.texto);
      });
    })
    .catch(() => undefined);

  const { quadro: analise, limpar } = criarAnalise(() => {
    const informado = texto.value.trim();
    if (!informado) throw new Error('Informe um texto ou tema para análise.');
    if (!consentiu.checked) throw new Error('Confirme a autorização antes de enviar dados a terceiros.');
    return { tipo: modo.value as Modo, texto: informado, consentiu: true };
  });

  function mudarModo(): void {
    const escolhido = modo.value as Modo;
    for (const parte of soNaRevisao) parte.hidden = escolhido !== 'revisao';
    minuta.value = '';
    texto.value = '';
    texto.maxLength = LIMITES_DA_REVISAO[escolhido];
    texto.rows = MODOS[escolhido].linhas;
    texto.placeholder = MODOS[escolhido].exemplo;
    consentiu.checked = false;
    limpar();
  }
  modo.addEventListener('change', mudarModo);
  mudarModo();

  const pedido = card('Revisor Jurídico IA · BETA');
  pedido.append(
    el(
      'p',
      'Três ferramentas: revisão textual, conferência de jurisprudência e pesquisa jurídica com fontes. Resultados não substituem análise do advogado.',
      'dica',
    ),
    rotular('O que deseja fazer?', 'modo', modo),
    ...soNaRevisao,
    rotular('Documento ou consulta', 'texto', texto),
    consentimento,
  );
  const lado = el('div', undefined, 'lado-a-lado');
  lado.append(pedido, analise);
  area.append(lado);
}
