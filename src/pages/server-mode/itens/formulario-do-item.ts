import type { ItemModular } from '../../../shared/server/itens-modulares.js';
import type { Campo } from '../../base/campos.js';
import { abrirFormulario } from '../../base/formulario.js';
import { toast } from '../../base/mensagens.js';
import { irAoRegistro } from '../../base/tabela.js';
import { acompanharColegas } from '../edicao-simultanea.js';
import { type ModuloNaTela, moduloNaTela } from './campos-dos-itens.js';

const COMUNS: readonly Campo[] = [
  { chave: 'titulo', rotulo: 'Título', obrigatorio: true, colunas: 8, limite: 180 },
  { chave: 'situacao', rotulo: 'Situação', colunas: 4, limite: 60 },
  { chave: 'descricao', rotulo: 'Descrição', tipo: 'paragrafo', limite: 8_000 },
];

/** An item as its form holds it, with the fields that the form doesn't ask for. */
const valoresDe = ({ titulo, situacao, descricao, dados }: ItemModular): Record<string, string> => ({
  ...dados,
  titulo,
  situacao: situacao || 'ativo',
  descricao,
});

/** Opens the form of a new item, or of one as it stands now: a colleague may have changed it since it was listed. */
export async function formModulo(tipo: ModuloNaTela, aoSalvar: () => Promise<void>, id?: string): Promise<void> {
  const { titulos, campos: proprios } = moduloNaTela(tipo);
  const campos = [...COMUNS, ...proprios];
  const guardado = acompanharColegas(campos, async () =>
    id ? valoresDe((await vestorin.operacionalDetalharModulo(tipo, id)).registro) : undefined,
  );
  abrirFormulario(
    titulos[id ? 'edicao' : 'novo'],
    campos,
    'Salvar',
    async (escritos, mudados) => {
      const { titulo = '', situacao = '', descricao = '', ...dados } = await guardado.juntar(escritos, mudados);
      const item = { titulo, descricao, situacao, dados };
      const { registro } = id
        ? await vestorin.operacionalAtualizarModulo(tipo, id, item)
        : await vestorin.operacionalCriarModulo(tipo, item);
      return async () => {
        await aoSalvar();
        irAoRegistro(registro.id);
        toast('Registro salvo com sucesso.');
      };
    },
    (await guardado.abrir()) ?? { situacao: 'ativo' },
  );
}
