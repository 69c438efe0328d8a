import { formatarCNJ } from '../../../shared/cnj.js';
import type { ItemModular } from '../../../shared/server/itens-modulares.js';
import type { Campo } from '../../base/campos.js';
import { abrirFormulario } from '../../base/formulario.js';
import { toast } from '../../base/mensagens.js';
import { aindaAqui } from '../../base/saida.js';
import { irAoRegistro } from '../../base/tabela.js';
import { nomesDaEquipe } from '../autoria.js';
import { acompanharColegas } from '../edicao-simultanea.js';
import { type ModuloNaTela, moduloNaTela } from './campos-dos-itens.js';
import { lerMomento } from './datas-dos-itens.js';

type Valores = Readonly<Record<string, string>>;

const TITULO: Campo = { chave: 'titulo', rotulo: 'Título', obrigatorio: true, colunas: 8, limite: 180 };
const DESCRICAO: Campo = { chave: 'descricao', rotulo: 'Descrição', tipo: 'paragrafo', limite: 8_000 };

/** An item as its form holds it, with the fields that the form doesn't ask for. */
const valoresDe = ({ titulo, situacao, descricao, dados }: ItemModular): Valores => ({
  ...dados,
  titulo,
  situacao: situacao || 'ativo',
  descricao,
});

/** What was typed before there were choices stays one of them. */
function escolhaDeSituacao(tipo: ModuloNaTela, atual = 'ativo'): Campo {
  const campo: Campo = { chave: 'situacao', rotulo: 'Situação', colunas: 4, limite: 60 };
  const { situacoes } = moduloNaTela(tipo);
  if (!situacoes) return campo;
  const outra = situacoes.some(([guardada]) => guardada === atual) ? [] : [[atual, atual] as const];
  return { ...campo, opcoes: () => [...situacoes, ...outra] };
}

/** Dates in the form of their fields; one that can't be read is shown beside its field, and stays until it is replaced. */
function comDatas(campos: readonly Campo[], valores: Valores): { campos: Campo[]; iniciais: Valores } {
  const iniciais = { ...valores };
  const comAjuda = campos.map((campo) => {
    const escrito = valores[campo.chave];
    if (!campo.tipo?.startsWith('date') || !escrito) return campo;
    const lido = lerMomento(escrito);
    iniciais[campo.chave] = campo.tipo === 'date' ? lido.slice(0, 10) : lido && `${lido}T00:00`.slice(0, 16);
    return lido ? campo : { ...campo, ajuda: `Estava escrito: ${escrito}` };
  });
  return { campos: comAjuda, iniciais };
}

interface Formulario {
  /** The item that is edited, as it stands now: a colleague may have changed it since it was listed. */
  id?: string;
  /** What a new one begins with. */
  modelo?: Valores;
  /** What whoever gives it a title has to know. */
  ajuda?: string;
  aoSalvar(): Promise<void>;
}

export async function formModulo(tipo: ModuloNaTela, { id, modelo = {}, ajuda, aoSalvar }: Formulario): Promise<void> {
  const { titulos, campos: proprios } = moduloNaTela(tipo);
  const guardado = acompanharColegas([TITULO, escolhaDeSituacao(tipo), DESCRICAO, ...proprios], async () =>
    id ? valoresDe((await vestorin.operacionalDetalharModulo(tipo, id)).registro) : undefined,
  );
  // The server may take its time: whoever presses again has one form, not two, and whoever goes on has none.
  const espera = aindaAqui();
  const [atual = { situacao: 'ativo', ...modelo }, nomes] = await Promise.all([guardado.abrir(), nomesDaEquipe()]);
  if (!espera()) return;
  const doModulo = proprios.map((campo) => (campo.chave === 'responsavel' ? { ...campo, sugestoes: nomes } : campo));
  const { campos, iniciais } = comDatas(
    [{ ...TITULO, ajuda }, escolhaDeSituacao(tipo, atual.situacao), DESCRICAO, ...doModulo],
    { ...atual, numeroCNJ: formatarCNJ(atual.numeroCNJ ?? '') },
  );
  abrirFormulario(
    titulos[id ? 'edicao' : 'novo'],
    campos,
    'Salvar',
    async (escritos, mudados, chave) => {
      const juntos = await guardado.juntar({ ...modelo, ...escritos }, mudados);
      const { titulo = '', situacao = '', descricao = '', ...dados } = juntos;
      const item = { titulo, descricao, situacao, dados };
      const { registro } = id
        ? await vestorin.operacionalAtualizarModulo(tipo, id, item)
        : await vestorin.operacionalCriarModulo(tipo, item, chave);
      return async () => {
        await aoSalvar();
        irAoRegistro(registro.id);
        toast('Salvo.');
      };
    },
    iniciais,
  );
}
