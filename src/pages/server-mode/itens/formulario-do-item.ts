import { type Campo, criarCampo } from '../../base/campos.js';
import { abrirDialogo } from '../../base/dialogo.js';
import { el } from '../../base/elementos.js';
import { type Controle, mostrarErrosNosCampos } from '../../base/erros-de-campo.js';
import { toast } from '../../base/mensagens.js';
import { irAoRegistro } from '../../base/tabela.js';
import { type ItemModular } from '../../../shared/itens-modulares.js';
import { type ModuloNaTela, moduloNaTela } from './campos-dos-itens.js';
import { soOQueMudou } from './formulario.js';

const COMUNS: readonly Campo[] = [
  { chave: 'titulo', rotulo: 'Título', obrigatorio: true, colunas: 8, limite: 180 },
  { chave: 'situacao', rotulo: 'Situação', colunas: 4, limite: 60 },
  { chave: 'descricao', rotulo: 'Descrição', tipo: 'paragrafo', limite: 8_000 },
];

const comunsDe = ({ titulo, situacao, descricao }: ItemModular) => ({ titulo, situacao, descricao });

/** Opens the form of a new item, or of one as it stands now: a colleague may have changed it since it was listed. */
export async function formModulo(tipo: ModuloNaTela, aoSalvar: () => Promise<void>, id?: string): Promise<void> {
  const item = id ? (await vestorin.operacionalDetalharModulo(tipo, id)).registro : undefined;
  const { titulos, campos } = moduloNaTela(tipo);
  const grade = el('div', undefined, 'campos');
  const criar = (campo: Campo, valor: unknown): [string, Controle] => {
    const { controle, caixa } = criarCampo(campo, valor);
    grade.append(caixa);
    return [campo.chave, controle];
  };
  const valores = { titulo: item?.titulo, situacao: item?.situacao || 'ativo', descricao: item?.descricao };
  const comuns = COMUNS.map((campo) => criar(campo, valores[campo.chave as keyof typeof valores]));
  const proprios = campos.map((campo) => criar(campo, item?.dados[campo.chave]));
  comuns[0]![1].autofocus = true;
  const valorDe = soOQueMudou([...comuns, ...proprios].map(([, controle]) => controle));
  const ler = (controles: typeof comuns, agora?: Readonly<Record<string, string>>) =>
    Object.fromEntries(controles.map(([chave, controle]) => [chave, valorDe(controle, agora?.[chave]).trim()]));

  const fechar = abrirDialogo(titulos[item ? 'edicao' : 'novo'], grade, {
    rotulo: 'Salvar',
    async acao() {
      const agora = id ? (await vestorin.operacionalDetalharModulo(tipo, id)).registro : undefined;
      const { titulo = '', descricao = '', situacao = '' } = ler(comuns, agora && comunsDe(agora));
      // What this form doesn't ask for stays as it is.
      const dados = { titulo, descricao, situacao, dados: { ...agora?.dados, ...ler(proprios, agora?.dados) } };
      const { registro } = item
        ? await vestorin.operacionalAtualizarModulo(tipo, item.id, dados)
        : await vestorin.operacionalCriarModulo(tipo, dados);
      fechar();
      await aoSalvar();
      irAoRegistro(registro.id);
      toast('Registro salvo com sucesso.');
    },
  });
  mostrarErrosNosCampos(grade.closest('form')!);
}
