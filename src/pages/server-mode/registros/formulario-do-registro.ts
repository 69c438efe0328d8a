import type { RegistroEscritorio, TipoDeRegistro, Visibilidade } from '../../../shared/server/registros.js';
import { podeSer } from '../../../shared/store/equipe.js';
import { somenteDigitos } from '../../../shared/texto.js';
import type { Campo } from '../../base/campos.js';
import { erroDeDocumento, plural } from '../../base/formatos.js';
import { abrirFormulario } from '../../base/formulario.js';
import { toast } from '../../base/mensagens.js';
import { aindaAqui } from '../../base/saida.js';
import { erroDeNumero, ligarCampoCNJ } from '../../lawsuit/campo-cnj.js';
import { AREAS_JURIDICAS } from '../../panel/cadastros/areas-juridicas.js';
import { acompanharColegas } from '../edicao-simultanea.js';
import { contarAbertosDe, lerAfazeresDoProcesso } from '../itens/ler-afazeres.js';
import { acharProcesso, confirmarLeitores, exigirProcessos } from '../itens/processos-do-escritorio.js';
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

const REGRAS = { numeroCNJ: erroDeNumero, processoCNJ: erroDeNumero, cpfCnpj: erroDeDocumento };

/** A record as its form holds it. The server takes the fields as a whole: what the form doesn't show goes along. */
const valoresDe = ({ titulo, descricao, visibilidade, dados }: RegistroEscritorio): Record<string, string> => ({
  ...dados,
  titulo,
  descricao,
  visibilidade,
});

/** Of these the office has each but once: two colleagues would each look after one of two. */
const UNICOS: Partial<Record<TipoDeRegistro, 'numeroCNJ' | 'cpfCnpj'>> = {
  processos: 'numeroCNJ',
  clientes: 'cpfCnpj',
};

async function recusarRepetido(tipo: TipoDeRegistro, id: string | undefined, numero: string): Promise<void> {
  const registros = await lerRegistros(tipo).catch(() => []);
  // What still counts of a copy is registered anew.
  const outro = registros.find(
    (um) => um.id !== id && !um.origem && somenteDigitos(dadosDe(tipo, um)[UNICOS[tipo]!]) === numero,
  );
  if (outro) throw new Error(`Este número já está cadastrado: ${outro.titulo}.`);
}

/** Whoever hands a lawsuit over keeps what he had to do for it, and each believes that the other does it. */
async function ficaCom(anterior: string, registro: RegistroEscritorio): Promise<string> {
  const quantos = contarAbertosDe(anterior, (await lerAfazeresDoProcesso(registro)()).afazeres);
  const ficam = plural(quantos, 'prazo ou compromisso continua', 'prazos ou compromissos continuam');
  return quantos ? ` ${ficam} com ${anterior}.` : '';
}

/**
 * Opens the form of a new record, or of one as it stands now: a colleague may have changed it since it was listed.
 * `aoSalvar` runs once the server has it.
 */
export async function editarRegistro(
  tipo: TipoDeRegistro,
  aoSalvar: (id: string) => unknown,
  id?: string,
): Promise<void> {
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
      const numero = somenteDigitos(mudados[UNICOS[tipo] ?? '']);
      // Sent again because no answer came, it may stand in the list by itself.
      if (numero && numero !== conferido) await recusarRepetido(tipo, id, numero);
      conferido = numero;
      const { titulo = '', descricao = '', visibilidade, ...juntados } = await guardado.juntar(escritos, mudados);
      let dados = juntados;
      if (tipo === 'documentos') {
        const processos = await exigirProcessos();
        if (mudados.processoCNJ !== undefined) {
          const { processoId } = acharProcesso(processos, mudados.processoCNJ, atual?.processoCNJ);
          if (processoId !== undefined) dados = { ...juntados, processoId };
        }
        const antes = atual?.visibilidade === 'restrito' ? {} : atual;
        if (visibilidade !== 'restrito') await confirmarLeitores(processos, { ...dados, titulo, descricao }, antes);
      }
      const registro = {
        titulo,
        descricao,
        dados,
        ...(gestor() && { visibilidade: visibilidade as Visibilidade }),
      };
      const salvo = id
        ? await vestorin.operacionalAtualizar(tipo, id, registro)
        : await vestorin.operacionalCriar(tipo, registro, chave);
      const escondido = visibilidade === 'restrito' && (!id || 'visibilidade' in mudados);
      return async () => {
        await aoSalvar(salvo.registro.id);
        const anterior = tipo === 'processos' && 'responsavel' in mudados && atual?.responsavel;
        const mudou = anterior && !podeSer(anterior, mudados.responsavel ?? '');
        const fica = mudou ? await ficaCom(anterior, salvo.registro).catch(() => '') : '';
        toast(`${SALVO[tipo]}.${fica}`);
        // It is saved, whatever comes of this.
        if (escondido) await avisarDoQueFicaAVista(tipo, salvo.registro, fica).catch((erro) => toast(erro, true));
      };
    },
    atual,
    REGRAS,
  );
  for (const numero of [numeroCNJ, processoCNJ]) if (numero) ligarCampoCNJ(numero as HTMLInputElement);
}
