import { formatarCNJ } from '../../../shared/cnj.js';
import type { RegistroEscritorio } from '../../../shared/server/registros.js';
import { assinaPorOutro } from '../../../shared/store/clientes.js';
import { confirmar, pedirTexto } from '../../base/dialogo.js';
import { btn, card, el, escolha, vazio } from '../../base/elementos.js';
import { criarFiltroDe } from '../../base/filtro-da-lista.js';
import { fmtDocumento } from '../../base/formatos.js';
import { criarEnvio } from '../../base/formulario.js';
import { copiarTexto, ocupar, tentar } from '../../base/mensagens.js';
import { protegerRascunho } from '../../base/rascunho.js';
import { confirmarLeitores, exigirProcessos } from '../itens/processos-do-escritorio.js';
import { comoOpcoes } from '../processos/opcoes-de-processo.js';
import { dadosDe } from '../registros/campos-do-registro.js';
import { lerRegistros } from '../registros/ler-registros.js';
import { autorizacao, gestor, sessao } from '../sessao.js';
import { contexto, preencher, type ResultadoPreenchimento, VARIAVEIS } from './modelos-de-texto.js';

const nomeDaVariavel = (nome: string): string => VARIAVEIS.find(({ chave }) => chave === nome)?.rotulo ?? nome;

const PEDE_O_NOME = 'Nome do modelo. O processo é restrito, e toda a equipe lê a biblioteca:';
const NOTA = 'O que faltar fica marcado no texto.';
const EXEMPLO = 'Ex.: “em favor de {{cliente_nome}}, nos autos {{numero_cnj}}”';

const clientesComoOpcoes = (clientes: readonly RegistroEscritorio[]) =>
  clientes
    .map((registro) => {
      const documento = fmtDocumento(dadosDe('clientes', registro).cpfCnpj ?? '');
      return [registro.id, [registro.titulo, documento].filter(Boolean).join(' · ')] as const;
    })
    .sort(([, a], [, b]) => a.localeCompare(b, 'pt-BR'));

/** A number that was typed as mere digits, as documents write it. */
const comSinais = (numero = ''): string => (/^(\d{11}|\d{14})$/.test(numero) ? fmtDocumento : formatarCNJ)(numero);

/** What the filler reads of a record, as it stands now. */
async function lerFonte(tipo: 'processos' | 'clientes', id: string) {
  const { registro } = await vestorin.operacionalDetalhar(tipo, id);
  const dados = dadosDe(tipo, registro);
  const escritos: Readonly<Record<string, string>> = {
    ...dados,
    numeroCNJ: comSinais(dados.numeroCNJ),
    cpfCnpj: comSinais(dados.cpfCnpj),
  };
  return { titulo: registro.titulo, restrito: registro.visibilidade === 'restrito', dados: escritos };
}

/** The library's templates, which are its oldest texts, and then the latest others. */
async function lerTextos() {
  const [modelos, recentes] = await Promise.all([vestorin.bibBuscar({ tipo: 'modelo' }), vestorin.bibListar()]);
  return [...modelos.itens, ...recentes.itens.filter(({ tipo }) => tipo !== 'modelo')];
}

/** Fills a text with the data of one of the office's lawsuits. */
export async function renderGerador(area: HTMLElement): Promise<void> {
  const [processos, clientes, textos] = await Promise.all([
    lerRegistros('processos'),
    // A client is optional: who may see none still fills in what is known of the lawsuit.
    autorizacao('clientes.visualizar', 'clientes.editar') ? lerRegistros('clientes') : [],
    // An office without a library writes its templates here.
    sessao.atual.modoCentral ? lerTextos() : [],
  ]);
  const quadro = card('Novo documento');
  quadro.append(el('p', NOTA, 'dica'));
  area.append(quadro);
  if (!processos.length)
    return quadro.append(vazio(gestor() ? 'Cadastre primeiro um processo.' : 'Nenhum processo que você possa ver.'));

  const modelo = el('textarea');
  modelo.rows = 10;
  modelo.placeholder = EXEMPLO;
  modelo.ariaLabel = 'Modelo do documento';
  const opcoes = [['', 'Escolha o processo'], ...comoOpcoes(processos)] as const;
  const processo = escolha('Processo', opcoes, '', (id) => {
    // A copied lawsuit knows its client. Whoever was chosen for another one mustn't get into its papers.
    const seu = processos.find((registro) => registro.id === id)?.clienteCentralId;
    cliente.value = [...cliente.options].find(({ value }) => value === seu)?.value ?? '';
  });
  const semCliente = ['', 'Cliente (opcional)'] as const;
  const cliente = escolha('Cliente', [semCliente, ...clientesComoOpcoes(clientes)], '', () => 0);
  const cidade = el('input');
  cidade.placeholder = 'Cidade (opcional)';
  cidade.ariaLabel = cidade.placeholder;
  const barra = el('div', undefined, 'campos');
  barra.style.setProperty('--colunas', '3');
  barra.style.alignItems = 'start';
  barra.append(
    comFiltro(processo),
    comFiltro(cliente),
    escolhaDeModelo(textos, modelo, () => guardado()),
    cidade,
  );

  const resultado = el('div', undefined, 'area');
  async function gerar(): Promise<void> {
    if (!processo.value) throw new Error('Escolha o processo.');
    if (!modelo.value.trim()) throw new Error('Escreva o texto ou escolha um modelo.');
    const [doProcesso, doCliente] = await Promise.all([
      lerFonte('processos', processo.value),
      cliente.value ? lerFonte('clientes', cliente.value) : undefined,
    ]);
    const preenchido = preencher(modelo.value, contexto(doProcesso, doCliente, { cidade: cidade.value }));
    // Only a client who was copied from a desktop has somebody who signs for him.
    const assina = assinaPorOutro(doCliente?.dados.representante).map((frase) => el('p', frase, 'faixa'));
    resultado.replaceChildren(...assina, ...mostrar(preenchido, () => salvarModelo(doProcesso), guardado));
  }
  const mandar = criarEnvio();
  /** Keeps the template, not what was made of it. Answers whether it did. */
  async function salvarModelo({ titulo, restrito }: { titulo: string; restrito: boolean }): Promise<boolean> {
    // The whole office reads the library: the name of a lawsuit that it may not see doesn't go there by itself.
    const nome = restrito ? await pedirTexto(PEDE_O_NOME, { sim: 'Salvar', limite: 160 }) : titulo;
    if (nome === undefined) return false;
    const novo = { titulo: `Modelo — ${nome || 'documento'}`, tipo: 'modelo', texto: modelo.value } as const;
    // A template is often made of what was written in another lawsuit.
    if (!restrito) await confirmarLeitores(await exigirProcessos(), novo);
    await mandar((chave) => vestorin.bibCriar(novo, chave));
    return true;
  }

  const formulario = el('form');
  const botao = btn('Gerar documento', () => undefined, 'primary');
  botao.type = 'submit';
  formulario.addEventListener('submit', (evento) => {
    evento.preventDefault();
    ocupar(botao, gerar);
  });
  formulario.append(el('p', 'Clique num dado para pô-lo no texto:'), variaveisPara(modelo), modelo, botao);
  const guardado = protegerRascunho(formulario);
  quadro.append(barra, formulario, resultado);
}

function comFiltro(lista: HTMLSelectElement): HTMLElement {
  const filtro = criarFiltroDe(lista);
  if (!filtro) return lista;
  const caixa = el('div', undefined, 'campo');
  caixa.append(filtro, lista);
  return caixa;
}

/** Puts a text of the library in place of the template; what somebody has written there only when he says so. */
function escolhaDeModelo(
  itens: readonly { id: string; titulo: string }[],
  modelo: HTMLTextAreaElement,
  aoCarregar: () => void,
): HTMLElement {
  let [atual, carregado] = ['', ''];
  async function carregar(id: string): Promise<void> {
    if (id) {
      const { item } = await vestorin.bibObter(id);
      const escrito = modelo.value.trim() && modelo.value !== carregado;
      if (escrito && !(await confirmar('Trocar o texto que você escreveu?', 'Trocar'))) return;
      modelo.value = item.texto;
      carregado = modelo.value;
      aoCarregar();
    }
    atual = id;
  }
  const opcoes = [['', 'Começar do zero'], ...itens.map(({ id, titulo }) => [id, titulo] as const)] as const;
  const lista = escolha('Modelo', opcoes, '', async (id) => {
    await tentar(() => carregar(id));
    // Where nothing was loaded, it doesn't say so.
    lista.value = atual;
  });
  return lista;
}

/** What a template may ask for; a click writes it where the cursor stands. */
function variaveisPara(modelo: HTMLTextAreaElement): HTMLElement {
  const fichas = el('div', undefined, 'fichas');
  fichas.append(
    ...VARIAVEIS.map(({ chave, rotulo }) => {
      const ficha = btn(rotulo, () => {
        modelo.setRangeText(`{{${chave}}}`, modelo.selectionStart, modelo.selectionEnd, 'end');
        modelo.focus();
      });
      ficha.title = `{{${chave}}}`;
      return ficha;
    }),
  );
  return fichas;
}

/** The document that came out. Until it is copied, or its template kept, all of it stands on this page alone. */
function mostrar(
  { texto, faltando }: ResultadoPreenchimento,
  salvar: () => Promise<boolean>,
  guardado: () => void,
): HTMLElement[] {
  const folha = el('div', texto, 'texto-da-biblioteca');
  folha.tabIndex = 0;
  const botoes = el('div', undefined, 'botoes');
  const marcar = (feito: string) => {
    botoes.append(el('span', ` ✓ ${feito}`));
    guardado();
  };
  const copiar = btn('Copiar texto', () => copiarTexto(texto, () => marcar('copiado')), '');
  botoes.append(copiar);
  if (autorizacao('documentos.editar') && sessao.atual.modoCentral) {
    const guardar = btn(
      'Salvar como modelo',
      () =>
        ocupar(guardar, async () => {
          if (await salvar()) marcar('salvo na biblioteca');
        }),
      '',
    );
    botoes.append(guardar);
  }
  const aviso = `Falta preencher: ${faltando.map(nomeDaVariavel).join(', ')}.`;
  return [...(faltando.length ? [el('p', aviso, 'faixa')] : []), folha, botoes];
}
