import type { DadosDoPrazo, PrazoCalculado } from '../../../shared/server/andamento-do-processo.js';
import { btn, card, el } from '../../base/elementos.js';
import { fmtDate } from '../../base/formatos.js';
import { criarFormulario } from '../../base/formulario.js';
import { ocupar } from '../../base/mensagens.js';
import { podeAlterar } from '../sessao.js';
import type { FichaDoRegistro } from './acoes-do-processo.js';

const MARCOS = [
  ['disponibilizacao_dje', 'Disponibilização no DJe'],
  ['publicacao_dje', 'Publicação no DJe'],
  ['marco_confirmado', 'Marco já confirmado'],
] as const satisfies readonly (readonly [DadosDoPrazo['evento'], string])[];

const NOTA =
  'Calcula o vencimento em dias úteis (CPC). Prévia informativa — confira feriados locais, suspensões e o modo de intimação antes de protocolar.';

/** Counts the deadline that an intimation opens, and makes an action item of it. */
export const renderPrazoDaIntimacao: FichaDoRegistro = async (registro, area) => {
  const { id, dados } = registro;
  const { sugestoes } = await vestorin.prazoSugestoes().catch(() => ({ sugestoes: [] }));
  const { formulario, controles, valores, rodape, guardado } = criarFormulario(
    [
      {
        chave: 'peca',
        rotulo: 'Peça / prazo',
        opcoes: () => sugestoes.map(({ nome, dias }) => [nome, `${nome} (${dias} dias úteis)`]),
        colunas: 6,
      },
      { chave: 'dias', rotulo: 'Dias úteis', obrigatorio: true, colunas: 2 },
      { chave: 'inicio', rotulo: 'Data da intimação', tipo: 'date', obrigatorio: true, colunas: 4 },
      { chave: 'evento', rotulo: 'Marco inicial', opcoes: () => MARCOS, colunas: 4 },
      { chave: 'tribunal', rotulo: 'Tribunal', obrigatorio: true, limite: 20, colunas: 2 },
      { chave: 'unidade', rotulo: 'Comarca / unidade', obrigatorio: true, limite: 120, colunas: 3 },
      { chave: 'responsavel', rotulo: 'Responsável (opcional)', limite: 160, colunas: 3 },
    ],
    'Calcular',
    async () => mostrar((await vestorin.prazoCalcular(montar())).calculo),
  );
  const resultado = el('div', undefined, 'area');
  resultado.setAttribute('role', 'status');
  const dias = controles.dias as HTMLInputElement;
  Object.assign(dias, { type: 'number', min: '1', max: '730', defaultValue: String(sugestoes[0]?.dias ?? 15) });
  Object.assign(controles.tribunal, { placeholder: 'ex.: TJRJ', defaultValue: dados?.tribunal ?? '' });
  formulario.reset();
  guardado();
  controles.peca.addEventListener('change', () => {
    const escolhida = sugestoes.find(({ nome }) => nome === controles.peca.value);
    if (escolhida) dias.value = String(escolhida.dias);
  });
  // A date that was counted from other entries must not be taken for theirs.
  formulario.addEventListener('input', () => resultado.replaceChildren());

  function montar(): DadosDoPrazo {
    const { peca, dias, evento, ...digitados } = valores();
    return {
      ...digitados,
      dias: Number(dias),
      regime: 'cpc_uteis',
      evento: evento as DadosDoPrazo['evento'],
      titulo: peca || 'Prazo',
    };
  }
  function mostrar({ vencimento, alertas }: PrazoCalculado): void {
    const linha = el('p', 'Vencimento estimado: ');
    linha.append(el('strong', fmtDate(vencimento)));
    const lista = el('ul', undefined, 'linhas');
    lista.append(...alertas.map((alerta) => el('li', alerta)));
    resultado.replaceChildren(linha, lista);
  }

  const quadro = card('Prazo a partir da intimação');
  quadro.append(el('p', NOTA, 'dica'), formulario, resultado);
  area.append(quadro);
  if (!podeAlterar('processos', registro)) return;
  const gerar = btn(
    'Gerar providência com este prazo',
    () => {
      if (!formulario.checkValidity()) return;
      ocupar(gerar, async () => {
        mostrar((await vestorin.prazoGerar(id, montar())).calculo);
        resultado.append(el('p', 'Providência criada com o prazo. Veja em Providências/Kanban.'));
        guardado();
      });
    },
    'primary',
  );
  rodape.append(gerar);
};
