import type { Dados } from '../../shared/pedidos.js';
import { acharDepartamento, acharPessoa } from '../../shared/store/equipe.js';
import { type Campo, criarCampo } from '../base/campos.js';
import { abrirDialogo, confirmar } from '../base/dialogo.js';
import { el } from '../base/elementos.js';
import { type Controle, mostrarErrosNosCampos, recusarNoCampo } from '../base/erros-de-campo.js';
import { tentar, toast } from '../base/mensagens.js';
import { vizinhoDe } from '../base/tabela.js';
import { exigir } from './dados.js';
import { estado } from './estado.js';
import { atualizarPagina } from './pagina-aberta.js';

/** Fields that offer the team: without it, a stored choice would be lost. */
const DA_EQUIPE = ['responsavelId', 'participantesIds', 'gestorId', 'departamentoId'];

/** The fields of a record by their names, as the form gives them: the core checks each. */
export type Valores = Readonly<Record<string, unknown>>;
export type Controles = Readonly<Record<string, Controle>>;

/** All that the panel knows of a kind of record: its form, how it is kept, and how it is deleted. */
export interface TipoDeRegistro<T extends { id: string }> {
  titulos: { novo: string; edicao: string };
  campos: readonly Campo[];
  /** Adds to the fields what no row can say. */
  completar?(controles: Controles, registro: T | undefined): void;
  /** Checks that the browser doesn't know, by field. */
  regras?: Readonly<Record<string, (valor: string) => string>>;
  /** Makes the record of what the form holds, or refuses it with the sentence that the user reads. */
  preparar?(dados: Valores, antigo: T | undefined): Valores;
  gravar(dados: Dados<T>): Promise<T | undefined>;
  /** What is said of one that was saved, and of one that was deleted. */
  frases: { salvo: string; excluido: string };
  /** The same of a saved one, where its user has to know more. */
  contar?(salvo: T, antigo: T | undefined): string;
  /** The record by its name, as a question calls it. */
  chamar(registro: T): string;
  /** What the question before adds about whatever goes with the record, or stays. */
  avisar?(id: string): Promise<string>;
  apagar(id: string): Promise<unknown>;
}

/**
 * Opens the dialog for the stored `registro`, or without it for a new one. It begins with the values of `inicial`, where
 * there are any.
 */
export function abrirModal<T extends { id: string }>(
  tipo: TipoDeRegistro<T>,
  registro?: T,
  inicial: Dados<T> = {},
): void {
  const antigo = registro as Valores | undefined;
  const mostrado = { ...antigo, ...inicial };
  const grade = el('div', undefined, 'campos');
  const controles: Record<string, Controle> = {};
  for (const campo of tipo.campos) {
    if (campo.so === (registro ? 'novo' : 'edicao')) continue;
    const valor = antigo ? valorGuardado(campo.chave, mostrado) : valorDeNovo(campo.chave, inicial);
    const { controle, caixa } = criarCampo(campo, valor);
    controles[campo.chave] = controle;
    if (campo.grupo) grade.append(el('h3', campo.grupo));
    grade.append(caixa);
  }
  tipo.completar?.(controles, registro);
  Object.values(controles)[0]!.autofocus = true;

  const fechar = abrirDialogo(tipo.titulos[registro ? 'edicao' : 'novo'], grade, {
    rotulo: 'Salvar',
    async acao() {
      if (DA_EQUIPE.some((campo) => controles[campo])) exigir(['colaboradores', 'departamentos']);
      const origem = estado.atual;
      const preenchido = Object.entries(controles).map(([chave, controle]) => [chave, valorDe(controle)]);
      // Fields that the form doesn't show go along as they are: the core takes an update as the whole record.
      const dados = { ...antigo, ...Object.fromEntries(preenchido) };
      const gravar = async () => tipo.gravar((tipo.preparar?.(dados, registro) ?? dados) as Dados<T>);
      const salvo = await gravar().catch((erro) => {
        if (!recusarNoCampo(erro, (campo) => controles[campo])) throw erro;
      });
      if (!salvo) return;
      fechar();
      // Whoever went on to another page meanwhile stays there.
      if (estado.atual === origem) await atualizarPagina(salvo.id);
      toast(tipo.contar?.(salvo, registro) ?? tipo.frases.salvo);
    },
  });
  mostrarErrosNosCampos(grade.closest('form')!, tipo.regras);
}

/** A list whose stored value is none of its options has no choice, and so gives empty text. */
const valorDe = (controle: Controle): string | string[] =>
  controle instanceof HTMLSelectElement && controle.multiple
    ? [...controle.selectedOptions].map(({ value }) => value)
    : controle.value;

/** Older records name people and departments only in text: where the link is missing, the name makes it. */
const PELO_NOME: Readonly<Record<string, (registro: Valores) => { id: string } | undefined>> = {
  responsavelId: ({ responsavel }) => acharPessoa(estado.dados.colaboradores)('', responsavel),
  gestorId: ({ responsavel }) => acharPessoa(estado.dados.colaboradores)('', responsavel),
  departamentoId: ({ departamento }) => acharDepartamento(estado.dados.departamentos)('', departamento),
};

/** What a field of a stored record shows first; nothing means its first option or no text. */
function valorGuardado(chave: string, registro: Valores): unknown {
  const vinculado = registro[chave] ? undefined : PELO_NOME[chave]?.(registro)?.id;
  return vinculado ?? registro[chave] ?? undefined;
}

/** A new record belongs to the lawsuit that the page is about, and to nobody who has left the office. */
function valorDeNovo(chave: string, inicial: Valores): unknown {
  const valor = inicial[chave] ?? (chave === 'processoId' ? estado.escopo : undefined);
  const saiu = estado.dados.colaboradores.some(({ id, status }) => id === valor && status === 'Inativo');
  return saiu ? undefined : valor;
}

/** Deletes a record when the user says so, and goes on at the one that takes its place in the page's list. */
export const excluirRegistro = <T extends { id: string }>(tipo: TipoDeRegistro<T>, registro: T): Promise<void> =>
  excluir(perguntaDe(tipo, registro), registro, tipo.apagar, tipo.frases.excluido);

const perguntaDe = async <T extends { id: string }>(tipo: TipoDeRegistro<T>, registro: T): Promise<string> =>
  `Excluir ${tipo.chamar(registro)}? ${(await tipo.avisar?.(registro.id)) ?? ''}`;

export const excluir = (
  pergunta: string | Promise<string>,
  { id }: { id: string },
  apagar: (id: string) => Promise<unknown>,
  aviso: string,
): Promise<void> =>
  tentar(async () => {
    if (!(await confirmar((await pergunta).trim(), 'Excluir', 'danger'))) return;
    const vizinho = vizinhoDe(id);
    await apagar(id);
    await atualizarPagina(vizinho);
    toast(aviso);
  });
