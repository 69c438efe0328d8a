import type { RegistroEscritorio, TipoDeRegistro, Visibilidade } from '../../../shared/server/registros.js';
import { somenteDigitos } from '../../../shared/texto.js';
import type { Campo } from '../../base/campos.js';
import { erroDeDocumento } from '../../base/formatos.js';
import { abrirFormulario } from '../../base/formulario.js';
import { toast } from '../../base/mensagens.js';
import { aindaAqui } from '../../base/saida.js';
import { erroDeCNJ, ligarCampoCNJ } from '../../lawsuit/campo-cnj.js';
import { AREAS_JURIDICAS } from '../../panel/cadastros/areas-juridicas.js';
import { acompanharColegas } from '../edicao-simultanea.js';
import { gestor } from '../sessao.js';
import { avisarDoQueFicaAVista } from './ainda-a-vista.js';
import { CAMPOS_CORE, dadosDe } from './campos-do-registro.js';
import { lerRegistros } from './ler-registros.js';

const TITULO: Campo = { chave: 'titulo', rotulo: 'Título', obrigatorio: true, colunas: 12, limite: 180 };
const DESCRICAO: Campo = { chave: 'descricao', rotulo: 'Descrição', tipo: 'paragrafo', limite: 8_000 };
const ACESSO: Campo = {
  chave: 'visibilidade',
  rotulo: 'Quem vê',
  opcoes: () => [
    ['escritorio', 'Toda a equipe'],
    ['restrito', 'Só quem for escolhido'],
  ],
};

const SALVO: Readonly<Record<TipoDeRegistro, string>> = {
  processos: 'Processo salvo',
  clientes: 'Cliente salvo',
  documentos: 'Documento salvo',
};

const SUGESTOES: Readonly<Record<string, readonly string[]>> = { area: AREAS_JURIDICAS };

const REGRAS = { numeroCNJ: erroDeCNJ, processoCNJ: erroDeCNJ, cpfCnpj: erroDeDocumento };

/** A record as its form holds it. The server takes the fields as a whole: what the form doesn't show goes along. */
const valoresDe = ({ titulo, descricao, visibilidade, dados }: RegistroEscritorio): Record<string, string> => ({
  ...dados,
  titulo,
  descricao,
  visibilidade,
});

/** Two colleagues register one lawsuit, and what one of them enters lies where the other doesn't look. */
async function recusarRepetido(id: string | undefined, numero: string): Promise<void> {
  const registros = await lerRegistros('processos').catch(() => []);
  // What still counts of a copy is registered anew.
  const outro = registros.find(
    (um) => um.id !== id && !um.origem && somenteDigitos(dadosDe('processos', um).numeroCNJ) === numero,
  );
  if (outro) throw new Error(`Este número já está cadastrado: ${outro.titulo}.`);
}

/**
 * Opens the form of a new record, or of one as it stands now: a colleague may have changed it since it was listed.
 * `aoSalvar` runs once the server has it.
 */
export async function editarRegistro(tipo: TipoDeRegistro, aoSalvar: () => unknown, id?: string): Promise<void> {
  const proprios = CAMPOS_CORE[tipo].map(
    ([chave, rotulo]): Campo => ({ chave, rotulo, limite: 2_000, sugestoes: SUGESTOES[chave] }),
  );
  const campos = [TITULO, ...proprios, DESCRICAO, ...(gestor() ? [ACESSO] : [])];
  const guardado = acompanharColegas(campos, async () =>
    id ? valoresDe((await vestorin.operacionalDetalhar(tipo, id)).registro) : undefined,
  );
  // The server may take its time: whoever presses again has one form, not two, and whoever goes on has none.
  const espera = aindaAqui();
  const atual = await guardado.abrir();
  if (!espera()) return;
  let conferido = '';
  const { numeroCNJ, processoCNJ } = abrirFormulario(
    `${id ? 'Editar' : 'Novo'} ${tipo.slice(0, -1)}`,
    campos,
    'Salvar',
    async (escritos, mudados, chave) => {
      const numero = tipo === 'processos' ? somenteDigitos(mudados.numeroCNJ) : '';
      // Sent again because no answer came, it may stand in the list by itself.
      if (numero && numero !== conferido) await recusarRepetido(id, numero);
      conferido = numero;
      const { titulo = '', descricao = '', visibilidade, ...dados } = await guardado.juntar(escritos, mudados);
      const registro = {
        titulo,
        descricao,
        dados,
        ...(gestor() && { visibilidade: visibilidade as Visibilidade }),
      };
      const salvo = id
        ? await vestorin.operacionalAtualizar(tipo, id, registro)
        : await vestorin.operacionalCriar(tipo, registro, chave);
      const escondido = tipo === 'processos' && visibilidade === 'restrito' && (!id || 'visibilidade' in mudados);
      return async () => {
        await aoSalvar();
        toast(`${SALVO[tipo]}.`);
        // It is saved, whatever comes of this.
        if (escondido) await avisarDoQueFicaAVista(salvo.registro, dados.numeroCNJ).catch((erro) => toast(erro, true));
      };
    },
    atual,
    REGRAS,
  );
  for (const numero of [numeroCNJ, processoCNJ]) if (numero) ligarCampoCNJ(numero as HTMLInputElement);
}
