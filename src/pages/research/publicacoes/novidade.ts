import type { EventoMonitoramento, FonteDeEvento } from '../../../shared/consultation/central-de-monitoramento.js';
import { abrirDialogo } from '../../base/dialogo.js';
import { btn, el } from '../../base/elementos.js';
import { momento } from '../../base/formatos.js';
import { procNome } from '../../panel/consultas.js';
import { estado } from '../../panel/estado.js';
import { abrirProc, navegar } from '../../panel/navegacao.js';
import { dia, ficha } from '../textos.js';

/** Where a piece of news came from, in the words of its lists and of its dialog. */
export const FONTES: Readonly<Record<FonteDeEvento, readonly [lista: string, inteira: string]>> = {
  manual: ['Registro manual', 'Informação cadastrada manualmente'],
  'djen-pontual': ['DJEN', 'DJEN — verificação pontual'],
  'datajud-laboratorio': ['DataJud (CNJ)', 'CNJ/DataJud — movimentação de teste'],
  'tjmrs-piloto': ['API do TJMRS', 'API TJMRS — teste de metadados'],
  'treap-piloto': ['API do TRE-AP', 'API TRE-AP — teste de metadados'],
};

export const ESTADOS: Readonly<Record<EventoMonitoramento['estado'], string>> = {
  pendente: 'Pendente',
  revisado: 'Tratada',
  ignorado: 'Descartada',
  'tarefa-criada': 'Tarefa criada',
};

const ORIGENS: Partial<Record<FonteDeEvento, string>> = {
  'djen-pontual':
    'Sem endereço individual verificável disponibilizado nesta consulta. Confirme a comunicação no DJEN por CNJ e data; não será inventado um link direto.',
  'datajud-laboratorio':
    'Movimentação de metadados CNJ/DataJud: confirme o andamento diretamente no tribunal. A API pública não fornece link direto de intimação.',
};

/** News of the central, or of a source that the central hasn't taken in. */
type Novidade = Omit<Partial<EventoMonitoramento>, 'fonte'> & Pick<EventoMonitoramento, 'fonte'>;

/** Everything that is on record of one piece of news, and the ways on from it. */
export function abrirDetalhesNovidade(novidade: Novidade): void {
  const { fonte, titulo, processoId, data, orgao, referenciaExterna, detalhes, revisadoEm } = novidade;
  const situacao = ESTADOS[novidade.estado ?? 'pendente'];
  const conteudo = el('div', undefined, 'area');
  const ou = (valor: string | undefined) => valor || 'Não informado';
  const botoes = el('div', undefined, 'botoes');
  const processo = estado.dados.processos.find(({ id }) => id === processoId);
  botoes.append(
    btn(
      'Abrir consultas judiciais',
      () => {
        fechar();
        return navegar('pesquisas');
      },
      '',
    ),
  );
  if (processo) botoes.append(btn('Abrir processo', () => abrirProc(processo), ''));
  conteudo.append(
    el('p', `Fonte: ${FONTES[fonte][1]} · Situação: ${situacao}`, 'dica'),
    ficha([
      ['Título', titulo],
      ['Processo', procNome(processoId)],
      ['Data', ou(dia(data))],
      ['Órgão', ou(orgao)],
      ['Referência de origem', ou(referenciaExterna)],
      ['Revisado em', ou(momento(revisadoEm))],
    ]),
    el('p', detalhes, 'texto-livre'),
    el('p', ORIGENS[fonte] ?? 'Registro manual, sem link oficial de publicação associado.', 'dica'),
    botoes,
  );
  const fechar = abrirDialogo('Registro da novidade', conteudo);
}
