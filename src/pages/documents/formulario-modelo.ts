import { MARCA_DE_RASCUNHO, type Minuta } from '../../shared/documents/minutas.js';
import type { ModeloComCampos, TextoDeModelo, ValoresModelo } from '../../shared/documents/modelos.js';
import { acharCliente } from '../../shared/store/clientes.js';
import type { Processo } from '../../shared/store/processos.js';
import { abrirDialogo } from '../base/dialogo.js';
import { btn, el } from '../base/elementos.js';
import { mostrarErrosNosCampos } from '../base/erros-de-campo.js';
import { erroDeDocumento, plural } from '../base/formatos.js';
import { emPalavras, toast } from '../base/mensagens.js';
import { exigir } from '../panel/dados.js';
import { estado } from '../panel/estado.js';
import { criarCamposDoModelo } from './campos-do-modelo.js';
import { listaDePendencias, mostrarPendencias } from './pendencias.js';
import { diferencasDe, type PreenchimentoModelo, preencher } from './preenchimento-documental.js';

interface Pedido {
  modelo: ModeloComCampos;
  processo: Processo;
  /** The version that this one follows. */
  anterior?: Minuta;
  aoSalvar(minuta: Minuta): unknown;
}

const INCOMPLETO = `${MARCA_DE_RASCUNHO} — complete os campos em Editar.`;

/** What the records say by now otherwise than a document, as a sentence; nothing where they agree. */
export function cadastroMudou(minuta: Minuta, processo: Processo): string {
  const { clientes, colaboradores } = estado.dados;
  const diferencas = diferencasDe(minuta, { processo, clientes, colaboradores });
  return diferencas.length ? `O cadastro diz outra coisa: ${diferencas.join(', ')}.` : '';
}

function avisoDoCadastro(
  { clienteEncontrado, ambiguidade, comPapel, representanteDoPapel }: PreenchimentoModelo,
  processo: Processo,
  anterior?: Minuta,
): HTMLElement | string {
  if (ambiguidade) {
    return el('p', 'Há mais de um cliente com este nome: escolha no processo qual deles é.', 'faixa');
  }
  // A version that goes on says what was filled in, whatever the record has become since.
  const outraCoisa = anterior ? cadastroMudou(anterior, processo) : '';
  if (outraCoisa) return el('p', outraCoisa, 'faixa');
  if (!clienteEncontrado || anterior?.formulario) return '';
  if (representanteDoPapel) {
    const quem = `${representanteDoPapel}, que assina pelo cliente, vem do último documento`;
    return el('p', `${quem}: o cadastro não tem representante. Confira os dados.`, 'faixa');
  }
  return el(
    'p',
    `Os dados vieram do cadastro ${comPapel ? 'e do último documento ' : ''}do cliente. Confira-os.`,
    'dica',
  );
}

/** Prepares a document for a lawsuit: a form, a look at the text, and a version that is kept even when half done. */
export async function abrirAssistente({ modelo, processo, anterior, aoSalvar }: Pedido): Promise<void> {
  // A paper without its client's data would only look complete.
  exigir(['clientes']);
  const { clientes, config, processos } = estado.dados;
  const salvo = anterior?.formulario ?? undefined;
  const cliente = salvo ? undefined : acharCliente(clientes, processo);
  const minutas = cliente ? await vestorin.minutasDoCliente(cliente.nome).catch(() => []) : [];
  const preenchimento = preencher({ modelo, processo, clientes, config, salvo, papeis: { processos, minutas } });
  const { grupos, lerValores, recusarFaltantes } = criarCamposDoModelo(modelo.campos, preenchimento.valores);

  const situacao = el('p', undefined, 'situacao-do-formulario');
  situacao.setAttribute('role', 'status');
  const previa = el('div', 'A prévia aparece aqui.', 'previa-documento');
  previa.tabIndex = -1;
  previa.setAttribute('role', 'region');
  previa.setAttribute('aria-label', 'Prévia do documento');
  const pendencias = listaDePendencias();
  const conteudo = el('div', undefined, 'folha');
  conteudo.append(
    el('p', 'Obrigatórios: nome e CPF ou CNPJ (*).', 'dica'),
    avisoDoCadastro(preenchimento, processo, anterior),
    ...grupos,
    previa,
    pendencias,
  );

  /** Counts what was typed: a text that was asked for before the last change isn't shown. */
  let mudancas = 0;
  let texto = '';
  conteudo.addEventListener('input', () => {
    mudancas++;
    if (!texto) return;
    texto = '';
    situacao.textContent = '';
    mostrarPendencias(pendencias, []);
    previa.textContent = 'Os dados mudaram: veja a prévia de novo.';
  });
  // In so long a form, the key that ends a line would keep a document half done.
  conteudo.addEventListener('keydown', (evento) => {
    if (evento.key === 'Enter' && evento.target instanceof HTMLInputElement) evento.preventDefault();
  });

  /** The document that was filled in; nothing while it can't be written, and the form says why. */
  async function compor(valores: ValoresModelo): Promise<TextoDeModelo | undefined> {
    const faltando = recusarFaltantes();
    if (faltando) {
      situacao.textContent = `Preencha ${plural(faltando, 'campo obrigatório', 'campos obrigatórios')}.`;
      return undefined;
    }
    const pedida = mudancas;
    try {
      const minuta = await vestorin.criarMinuta(modelo.id, processo, valores);
      if (pedida === mudancas) {
        texto = minuta.texto;
        previa.textContent = texto;
        mostrarPendencias(pendencias, minuta.pendencias);
        situacao.textContent = minuta.pendencias.length ? 'Veja sob a prévia o que ainda falta.' : 'Prévia gerada.';
      }
      return minuta;
    } catch (erro) {
      situacao.textContent = emPalavras(erro);
      return undefined;
    }
  }

  async function salvar(): Promise<void> {
    // The stored text must tell what the stored form says.
    const formulario = lerValores();
    const composto = await compor(formulario);
    const minuta = await vestorin.salvarMinuta({
      titulo: modelo.nome,
      texto: composto?.texto || INCOMPLETO,
      processoId: processo.id,
      tipo: modelo.id,
      formulario,
      revisadoPorProfissional: false,
      novaVersaoDeId: anterior?.id ?? null,
    });
    fechar();
    await aoSalvar(minuta);
    const falta = composto?.incompleta ? ` ${composto.pendencias[0]}` : '';
    toast(composto ? `Minuta salva.${falta}` : 'Rascunho salvo. Complete-o quando quiser, em Editar.');
  }

  async function visualizar(): Promise<void> {
    if (!(await compor(lerValores()))) return;
    previa.scrollIntoView({ behavior: 'smooth' });
    // Where the arrows move through a long text.
    previa.focus({ preventScroll: true });
  }

  const fechar = abrirDialogo(`${anterior ? 'Editar minuta' : 'Nova minuta'} · ${modelo.nome}`, conteudo, {
    rotulo: 'Salvar',
    acao: salvar,
  });
  const formulario = conteudo.closest('form')!;
  // A form that isn't complete is kept too.
  formulario.noValidate = true;
  mostrarErrosNosCampos(formulario, { documento: erroDeDocumento, representanteCpf: erroDeDocumento });
  const enviar = formulario.querySelector('[type=submit]')!;
  enviar.before(btn('Visualizar prévia', visualizar, ''));
  enviar.parentElement!.before(situacao);
}
