import type { TipoDeRegistro, Visibilidade } from '../../../shared/registros.js';
import { type Campo, criarCampo } from '../../base/campos.js';
import { abrirDialogo } from '../../base/dialogo.js';
import { el } from '../../base/elementos.js';
import { mostrarErrosNosCampos } from '../../base/erros-de-campo.js';
import { toast } from '../../base/mensagens.js';
import { gestor } from '../sessao.js';
import { CAMPOS_CORE } from './campos-do-registro.js';
import { soOQueMudou } from './formulario.js';
import { gestor } from '../sessao.js';

const ACESSO: Campo = {
  chave: 'visibilidade',
  rotulo: 'Acesso ao registro',
  opcoes: () => [
    ['escritorio', 'Comum — equipe do escritório'],
    ['restrito', 'Restrito — acesso individual'],
  ],
};

/**
 * Opens the form of a new record, or of one as it stands now: a colleague may have changed it since it was listed.
 * `aoSalvar` runs once the server has it.
 */
export async function abrirFormulario(tipo: TipoDeRegistro, aoSalvar: () => unknown, id?: string): Promise<void> {
  const registro = id ? (await vestorin.operacionalDetalhar(tipo, id)).registro : undefined;
  const grade = el('div', undefined, 'campos');
  const criar = (campo: Campo, valor: unknown) => {
    const { controle, caixa } = criarCampo(campo, valor);
    grade.append(caixa);
    return controle;
  };
  const titulo = criar(
    { chave: 'titulo', rotulo: 'Título', obrigatorio: true, colunas: 12, limite: 180 },
    registro?.titulo,
  );
  titulo.autofocus = true;
  const campos = CAMPOS_CORE[tipo].map(
    ([chave, rotulo]) => [chave, criar({ chave, rotulo, limite: 2_000 }, registro?.dados?.[chave])] as const,
  );
  const descricao = criar(
    { chave: 'descricao', rotulo: 'Descrição', tipo: 'paragrafo', limite: 8_000 },
    registro?.descricao,
  );
  const acesso = gestor() ? criar(ACESSO, registro?.visibilidade) : undefined;
  const ler = soOQueMudou([titulo, descricao, ...campos.map(([, campo]) => campo), ...(acesso ? [acesso] : [])]);

  const fechar = abrirDialogo(`${registro ? 'Editar' : 'Adicionar'} ${tipo.slice(0, -1)}`, grade, {
    rotulo: 'Salvar',
    async acao() {
      const agora = id ? (await vestorin.operacionalDetalhar(tipo, id)).registro : undefined;
      const preenchidos = campos.map(([chave, campo]) => [chave, ler(campo, agora?.dados?.[chave]).trim()]);
      const dados = {
        titulo: ler(titulo, agora?.titulo).trim(),
        descricao: ler(descricao, agora?.descricao),
        // The server takes them as a whole: what this form doesn't show goes along.
        dados: { ...agora?.dados, ...Object.fromEntries(preenchidos) },
        ...(acesso && { visibilidade: ler(acesso, agora?.visibilidade) as Visibilidade }),
      };
      if (registro) await vestorin.operacionalAtualizar(tipo, registro.id, dados);
      else await vestorin.operacionalCriar(tipo, dados);
      fechar();
      await aoSalvar();
      toast('Registro salvo com sucesso.');
    },
  });
  mostrarErrosNosCampos(grade.closest('form')!);
}
