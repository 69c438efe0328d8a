/*
 * Answers questions about the records in estado.dados: the name behind an id, whether a day falls
 * in the chosen period, who manages or takes part in something, and which records match a search.
 * Nothing here changes those records; the only things kept are derived texts.
 */
import { diaDoCarimbo } from '../../shared/datas.js';
import { gestoresDe } from '../../shared/equipe.js';
import { norm, rotulo } from '../base/formatos.js';
import { estado } from './estado.js';

function dentroPeriodo(data, criadoEm = '') {
  const { inicio, fim } = estado.filtrosDatas;
  if (!inicio && !fim) return true;
  const dia = String(data || diaDoCarimbo(criadoEm)).slice(0, 10);
  // Days are compared as text, so they must be written year first. Both ends count, and a record
  // without a day is left out as soon as either end is set.
  return dia !== '' && (!inicio || dia >= inicio) && (!fim || dia <= fim);
}
/**
 * Names are cached per processos array. Replacing the array brings fresh names, while editing it
 * in place would keep serving the old ones.
 */
const porId = /* @__PURE__ */ new WeakMap();
function procNome(id) {
  if (!id) return 'Administrativo / sem processo';
  const { processos } = estado.dados;
  const nomes =
    porId.get(processos) ??
    new Map(processos.map((processo) => [processo.id, `${rotulo(processo)} · ${processo.cliente}`]));
  porId.set(processos, nomes);
  return nomes.get(id) ?? 'Processo não encontrado';
}
const depNome = (id, alternativa) =>
  estado.dados.departamentos.find((departamento) => departamento.id === id)?.nome || alternativa || 'Não definido';
function gestor({ gestorId, responsavel }) {
  const { colaboradores } = estado.dados;
  return (
    colaboradores.find(({ id }) => id === gestorId) ??
    colaboradores.find(({ nome }) => responsavel && norm(nome) === norm(responsavel))
  );
}
const nomesDosGestores = (departamento) =>
  gestoresDe(departamento)
    .map((id) => estado.dados.colaboradores.find((pessoa) => pessoa.id === id)?.nome)
    .filter(Boolean)
    .join(', ');
const encerrado = ({ status }) => norm(status) === 'encerrado';
/**
 * The name is compared only when there is no id, so a different id is not rescued by an equal
 * name.
 */
const aponta = (id, nome, alvo) => (id ? id === alvo.id : norm(nome) === norm(alvo.nome));
const responde = (pessoa, { responsavelId, responsavel }) => aponta(responsavelId, responsavel, pessoa);
const participa = (pessoa, processo) =>
  responde(pessoa, processo) || Boolean(processo.advogadosIds?.includes(pessoa.id));
const pertence = ({ departamentoId, departamento }, alvo) => aponta(departamentoId, departamento, alvo);
function criarBusca(registros, textoDe) {
  let textos;
  return (texto) => {
    const procurado = norm(texto);
    if (!procurado) return registros;
    // Texts are normalised on the first non-empty search and then matched by index, so registros
    // must keep its order afterwards.
    textos ??= registros.map((registro) => norm(textoDe(registro)));
    return registros.filter((_registro, indice) => textos?.[indice]?.includes(procurado));
  };
}

export {
  criarBusca,
  dentroPeriodo,
  depNome,
  encerrado,
  gestor,
  nomesDosGestores,
  participa,
  pertence,
  procNome,
  responde,
};
