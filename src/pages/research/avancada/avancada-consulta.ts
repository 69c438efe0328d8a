import { campos } from '../../../shared/identificadores.js';
import type { ItemPesquisa, ResumoConsulta, TipoDeConsulta } from '../../../shared/research/pesquisa.js';
import { mensagemDe } from '../../../shared/texto.js';
import { btn, caixaDeMarcar, card, el, selectOptions } from '../../base/elementos.js';
import { tentar, toast } from '../../base/mensagens.js';
import { faixa, juntar } from '../textos.js';

interface Modalidade {
  rotulo: string;
  exemplo: string;
  cobertura: string;
  /** Whether courts that publish a service for programs know this kind. */
  comTribunais?: true;
}

const MODALIDADES: Readonly<Partial<Record<TipoDeConsulta, Modalidade>>> = {
  cpf: {
    rotulo: 'CPF — pesquisa jurídica',
    exemplo: 'Informe um CPF (11 dígitos)',
    cobertura:
      'CPF: pesquisa opcional no TJMRS (Justiça Militar do RS, não todo o estado). Só será enviada à internet com sua autorização explícita. Ausência de resultado não significa ausência de processos.',
    comTribunais: true,
  },
  cnpj: {
    rotulo: 'CNPJ — cadastro empresarial',
    exemplo: 'Informe um CNPJ (14 caracteres)',
    cobertura: 'CNPJ: cadastros BrasilAPI/PNCP. Opcionalmente, processos do TJMRS, se autorizar as APIs dos tribunais.',
    comTribunais: true,
  },
  cnj: {
    rotulo: 'Número CNJ — processos e publicações',
    exemplo: 'Número processual CNJ (20 dígitos)',
    cobertura:
      'Número CNJ: comunicações do DJEN dos últimos 14 dias. No laboratório, você também pode consultar o CNJ/DataJud por tribunal para ver metadados e movimentos públicos, sujeitos a atraso.',
    comTribunais: true,
  },
  oab: {
    rotulo: 'OAB/UF — comunicações DJEN',
    exemplo: campos.oab.placeholder,
    cobertura:
      'OAB/UF: consulta comunicações do DJEN associadas à inscrição nos últimos 14 dias. Não é busca em lote de todos os processos do advogado nem monitoramento de tribunais.',
  },
  legislacao: {
    rotulo: 'Assunto — proposições legislativas',
    exemplo: campos.legislacao.placeholder,
    cobertura:
      'Assunto: pesquisa de proposições legislativas indexadas na Câmara dos Deputados; não é busca completa de leis em vigor.',
  },
};

const DATAJUD_ATIVO =
  'DataJud ATIVO neste ambiente. Consulta automática por CNJ, sem aceite individual. Chave pública CNJ sujeita a mudança.';
const DATAJUD =
  'DataJud é consultado automaticamente pelo CNJ no ambiente habilitado. Não pesquisa CPF/CNPJ, não calcula prazos e não garante atualizações imediatas.';

const PERGUNTAS = 12;
const INTERVALO = 500;
const MAX_MOVIMENTOS = 15;

/** One search of a chosen kind, with everything that each source said. */
export function cartaoDaConsulta(): HTMLElement {
  const cartao = card('Pesquisa unificada — resultados e fontes');
  const tipo = selectOptions(
    el('select'),
    Object.entries(MODALIDADES).map(([chave, { rotulo }]) => [chave, rotulo] as const),
  );
  const termo = el('input');
  termo.maxLength = 130;
  termo.autocomplete = 'off';
  const formulario = el('form', undefined, 'campos');
  for (const [rotulo, campo] of [
    ['O que deseja pesquisar?', tipo],
    ['Termo ou documento', termo],
  ] as const) {
    const nomeado = el('label', rotulo);
    nomeado.append(campo);
    formulario.append(nomeado);
  }
  const cobertura = el('p', undefined, 'dica');
  const autorizacao = caixaDeMarcar(
    'Tenho autorização para realizar esta consulta e concordo que o termo seja enviado exclusivamente às fontes indicadas.',
  );
  const tribunais = caixaDeMarcar(
    'Também consultar APIs de tribunais documentadas (TJMRS: CPF/CNPJ/CNJ; TRE-AP: CNJ). Teste técnico: cobertura parcial e condições comerciais pendentes.',
  );
  autorizacao.caixa.id = 'autorizacao-consulta-publica';
  tribunais.caixa.id = 'optin-fontes-tribunais';
  const datajud = el('p', DATAJUD, 'dica');
  const enviar = el('button', 'Pesquisar nas fontes disponíveis', 'btn primary largo');
  const saida = el('div', undefined, 'area');
  saida.setAttribute('aria-live', 'polite');
  for (const elemento of [cobertura, autorizacao.rotulo, tribunais.rotulo, datajud]) elemento.classList.add('largo');
  formulario.append(cobertura, autorizacao.rotulo, tribunais.rotulo, datajud, enviar);
  cartao.append(
    el(
      'p',
      'Pesquise em fontes integradas: consultas recebem um identificador temporário e podem ser verificadas enquanto processam. Os resultados ficam apenas na memória da sessão por até 10 minutos; a fonte é identificada e pode informar falhas.',
    ),
    formulario,
    saida,
  );
  vestorin
    .datajudStatus()
    .then(({ habilitado }) => {
      if (habilitado) datajud.textContent = DATAJUD_ATIVO;
    })
    .catch(() => undefined);

  /** The search that this card waits for. */
  let consultaAtual: string | null = null;
  const dizer = (texto: string) => saida.replaceChildren(el('p', texto));

  function atualizarTipo(): void {
    const { exemplo, cobertura: texto, comTribunais } = MODALIDADES[tipo.value as TipoDeConsulta]!;
    const porNumero = tipo.value === 'cnj';
    termo.value = '';
    termo.placeholder = exemplo;
    cobertura.textContent = texto;
    autorizacao.rotulo.hidden = porNumero;
    autorizacao.caixa.checked = porNumero;
    tribunais.rotulo.hidden = !comTribunais;
    tribunais.caixa.checked = false;
    datajud.hidden = !porNumero;
    saida.replaceChildren();
    consultaAtual = null;
  }

  async function pesquisar(): Promise<void> {
    if (!autorizacao.caixa.checked) {
      return toast('Confirme a autorização para pesquisar nas fontes oficiais selecionadas.', true);
    }
    if (consultaAtual) {
      return toast('Existe uma consulta em andamento. Verifique o resultado antes de iniciar outra.', true);
    }
    enviar.disabled = true;
    dizer('Enviando consulta às fontes configuradas...');
    try {
      const { id } = await vestorin.iniciarConsultaJudicial({
        tipo: tipo.value as TipoDeConsulta,
        valor: termo.value,
        consentiuConsultaExterna: autorizacao.caixa.checked,
        consultarTribunaisAbertos: tribunais.caixa.checked,
        consultarDatajud: tipo.value === 'cnj',
        aliasDatajud: '',
      });
      consultaAtual = id;
      await verificarConsulta(id, PERGUNTAS);
    } catch (erro) {
      consultaAtual = null;
      dizer(`Não foi possível pesquisar: ${mensagemDe(erro)}`);
    }
    enviar.disabled = false;
  }

  /** Asks for a search so many times, until it has ended. */
  async function verificarConsulta(id: string, vezes: number): Promise<void> {
    let resumo = await vestorin.situacaoConsultaJudicial(id);
    for (let vez = 1; vez < vezes && !resumo.finalizadoEm; vez++) {
      await new Promise((cumprir) => setTimeout(cumprir, INTERVALO));
      resumo = await vestorin.situacaoConsultaJudicial(id);
    }
    if (!saida.isConnected || consultaAtual !== id) return;
    const { estado, erro } = resumo;
    if (estado === 'concluida' || estado === 'erro') {
      consultaAtual = null;
      saida.replaceChildren(...(estado === 'erro' ? [faixa(`Consulta não concluída: ${erro}`)] : resultadoDe(resumo)));
      return;
    }
    const verificar = btn('Verificar resultado da consulta', () =>
      verificarConsulta(id, 1).catch((falha) =>
        toast(`Não foi possível consultar o andamento: ${mensagemDe(falha)}`, true),
      ),
    );
    const onde = estado === 'executando' ? 'execução' : 'fila';
    dizer(
      `Consulta ${id.slice(0, 8)} em ${onde}. As fontes podem demorar para responder. Nenhum resultado é interpretado como ausência de processos.`,
    );
    saida.append(verificar);
  }

  tipo.addEventListener('change', atualizarTipo);
  formulario.addEventListener('submit', (evento) => {
    evento.preventDefault();
    pesquisar();
  });
  atualizarTipo();
  return cartao;
}

function comoItem({ fonte, url, tipo, titulo, descricao, movimentos = [] }: ItemPesquisa): HTMLElement {
  const item = el('li');
  const endereco = url && URL.canParse(url) ? url : undefined;
  item.append(
    el('p', juntar([fonte, endereco && new URL(endereco).host, tipo]), 'dica'),
    el('b', titulo),
    el('p', descricao || 'Sem descrição fornecida pela fonte.'),
  );
  if (endereco) item.append(btn('Abrir informação na fonte ↗', () => tentar(() => abrir(endereco))));
  if (!movimentos.length) return item;
  const ultimos = movimentos.slice(0, MAX_MOVIMENTOS);
  const lista = el('ul');
  for (const { data, nome, codigo } of ultimos) {
    const partes = [data.slice(0, 10) || 'Data não informada', nome || 'Movimentação', `TPU ${codigo || '—'}`];
    lista.append(el('li', partes.join(' · ')));
  }
  item.append(el('h3', `Últimos movimentos disponibilizados (${ultimos.length} exibidos)`), lista);
  return item;
}

const abrir = (url: string): Promise<void> =>
  vestorin.abrirResultadoPesquisa(url).catch((erro) => {
    throw new Error(`Não foi possível abrir o resultado: ${mensagemDe(erro)}`);
  });

function resultadoDe({ itens, fontes, cobertura, consultadoEm }: ResumoConsulta): HTMLElement[] {
  const quando = consultadoEm ? new Date(consultadoEm).toLocaleString('pt-BR') : 'data não informada';
  const achados = el('ul', undefined, 'linhas publicacoes');
  achados.append(...itens.map(comoItem));
  const linhas = el('ul', undefined, 'linhas');
  linhas.append(...fontes.map(({ nome, estado, detalhe }) => el('li', `${nome}: ${estado}. ${detalhe ?? ''}`)));
  return [
    el('h3', `Resultados encontrados (${itens.length})`),
    el('p', juntar([`Consultado em ${quando}`, cobertura]), 'dica'),
    itens.length
      ? achados
      : el(
          'p',
          'Nenhum resultado verificável retornado pelas fontes integradas nesta pesquisa. Isso não significa que não existam registros em outros serviços.',
        ),
    el('h3', 'Cobertura e situação das fontes'),
    linhas,
  ];
}
