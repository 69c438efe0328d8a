import type { ModeloPeca } from '../../shared/documents/modelos.js';
import { acordo, distrato, honorarios, servicos } from './contratos.js';
import { declaracao, notificacao, parecer, procuracao, recibo, substabelecimento } from './documentos-simples.js';
import type { Forma } from './forma.js';
import {
  administrativa,
  contrarrazoes,
  finais,
  inicial,
  manifestacao,
  recurso,
  resposta,
} from './redacao-profissional.js';

type Linha = readonly [nome: string, forma: Forma];

/** Every model, in the order in which it is offered: its id, its name, and how it is written. */
const grupos: Readonly<Record<string, Readonly<Record<string, Linha>>>> = {
  'Cível e processual civil': {
    peticao_inicial: [
      'Petição inicial',
      inicial({
        valorCausa: 'Valor da causa (R$), com fundamento do cálculo',
        audienciaConciliacao: 'Opção sobre audiência de conciliação/mediação, quando aplicável',
      }),
    ],
    contestacao_civel: ['Contestação cível', resposta()],
    impugnacao_contestacao: ['Impugnação à contestação', resposta()],
    alegacoes_finais_civeis: ['Alegações finais cíveis', finais()],
    apelacao_civel: ['Apelação cível', recurso()],
    contrarrazoes_apelacao: ['Contrarrazões de apelação', contrarrazoes()],
    contrarrazoes_inominado: ['Contrarrazões ao recurso inominado', contrarrazoes()],
    contrarrazoes_embargos_declaracao: ['Contrarrazões de embargos de declaração', contrarrazoes()],
    agravo_instrumento: ['Agravo de instrumento', recurso()],
    contraminuta_agravo: ['Contraminuta de agravo de instrumento', contrarrazoes()],
    embargos_declaracao: [
      'Embargos de declaração',
      recurso({ vicioDecisao: 'Omissão, contradição, obscuridade ou erro material indicado' }),
    ],
    recurso_especial: ['Recurso especial', recurso()],
    mandado_seguranca: [
      'Mandado de segurança',
      inicial({
        atoCoator: 'Ato impugnado e autoridade coatora',
        provaPreconstituida: 'Prova documental pré-constituída do direito líquido e certo',
      }),
    ],
    recurso_inominado: ['Recurso inominado', recurso()],
    impugnacao_cumprimento: ['Impugnação ao cumprimento de sentença', resposta()],
    cumprimento_sentenca: [
      'Cumprimento de sentença',
      inicial({
        tituloExecutivo: 'Decisão judicial, trânsito em julgado ou eficácia executiva',
        memoriaCalculo: 'Demonstrativo atualizado do crédito e critérios de cálculo',
      }),
    ],
    embargos_execucao: [
      'Embargos à execução',
      resposta({ tituloExecutivo: 'Título, execução e exigibilidade questionada' }),
    ],
    manifestacao: ['Manifestação processual', manifestacao()],
    impugnacao_embargos_execucao: ['Impugnação aos embargos à execução', resposta()],
    impugnacao_laudo: [
      'Impugnação ao laudo pericial',
      resposta({ pontosPericiais: 'Pontos técnicos do laudo contestados e quesitos complementares' }),
    ],
    agravo_interno: ['Agravo interno', recurso()],
    excecao_preexecutividade: [
      'Exceção de pré-executividade',
      resposta({ provaPreconstituida: 'Matéria cognoscível de ofício e prova documental' }),
    ],
    agravo_recurso_especial: ['Agravo em recurso especial', recurso()],
    contrarrazoes_recurso_especial: ['Contrarrazões ao recurso especial', contrarrazoes()],
    embargos_terceiro: ['Embargos de terceiro', resposta()],
    notificacao_extrajudicial_detalhada: ['Notificação extrajudicial detalhada', notificacao],
  },
  Trabalhista: {
    reclamacao_trabalhista: [
      'Reclamação trabalhista',
      inicial({
        vinculoTrabalho: 'Dados do contrato, período, função, remuneração e jornada',
        valorCausa: 'Valor atribuído aos pedidos e causa',
      }),
    ],
    contestacao_trabalhista: ['Contestação trabalhista', resposta()],
    impugnacao_trabalhista: ['Impugnação à contestação trabalhista', resposta()],
    recurso_ordinario: ['Recurso ordinário trabalhista', recurso()],
    contrarrazoes_ordinario: ['Contrarrazões ao recurso ordinário', contrarrazoes()],
    recurso_revista: ['Recurso de revista', recurso()],
  },
  Previdenciário: {
    requerimento_beneficio: [
      'Requerimento administrativo de concessão de benefício',
      administrativa({ beneficio: 'Espécie de benefício solicitado e requisitos' }),
    ],
    revisao_administrativa: [
      'Razões de revisão administrativa',
      administrativa({ beneficio: 'Benefício e número do benefício (NB), quando aplicável' }),
    ],
    recurso_previdenciario: ['Recurso administrativo previdenciário', recurso()],
    inicial_beneficio: [
      'Petição inicial de concessão de benefício',
      inicial({ beneficio: 'Benefício e requerimento administrativo prévio, quando pertinente' }),
    ],
    acao_revisao_beneficio: [
      'Ação de revisão de benefício',
      inicial({ beneficio: 'Benefício e período/cálculo a revisar' }),
    ],
  },
  Criminal: {
    queixa_crime: ['Queixa-crime', inicial()],
    resposta_acusacao: ['Resposta à acusação', resposta()],
    habeas_corpus: [
      'Habeas corpus',
      inicial({
        constrangimento: 'Ato concreto de constrangimento ilegal e autoridade responsável',
        pedidoLiminar: 'Fundamentação da liminar, se requerida',
      }),
    ],
    apelacao_criminal: ['Apelação criminal', recurso()],
    alegacoes_finais_criminais: ['Alegações finais criminais', finais()],
    liberdade_provisoria: [
      'Pedido de liberdade provisória',
      inicial({ custodia: 'Circunstâncias da custódia e fundamentos do pedido' }),
    ],
    recurso_sentido_estrito: ['Recurso em sentido estrito', recurso()],
  },
  Parecer: {
    parecer_juridico: ['Parecer jurídico', parecer],
  },
  Trânsito: {
    defesa_previa_transito: [
      'Defesa prévia de autuação de trânsito',
      administrativa({ autoInfracao: 'Identificação do auto de infração, órgão e enquadramento' }),
    ],
  },
  'Contratos e documentos': {
    procuracao: ['Procuração judicial e extrajudicial', procuracao],
    honorarios: ['Contrato de honorários advocatícios', honorarios],
    recibo: ['Recibo de honorários', recibo],
    substabelecimento_reserva: ['Substabelecimento com reserva de poderes', substabelecimento('com')],
    substabelecimento_sem_reserva: ['Substabelecimento sem reserva de poderes', substabelecimento('sem')],
    hipossuficiencia: ['Declaração de hipossuficiência', declaracao('Circunstâncias econômicas declaradas')],
    contrato_servicos: ['Contrato de prestação de serviços', servicos],
    acordo_extrajudicial: ['Acordo extrajudicial', acordo],
    acordo_judicial: ['Minuta de acordo judicial', acordo],
    distrato: ['Distrato contratual', distrato],
    declaracao: ['Declaração', declaracao('Fatos que o declarante atesta')],
    notificacao_extrajudicial: ['Notificação extrajudicial', notificacao],
    requerimento_administrativo: ['Requerimento administrativo', administrativa()],
  },
};

export interface Modelo extends ModeloPeca {
  forma: Forma;
}

export const modelos: readonly Modelo[] = Object.entries(grupos).flatMap(([categoria, linhas]) =>
  Object.entries(linhas).map(([id, [nome, forma]]) => ({ id, nome, categoria, forma })),
);
