/*
 * Runs the form that creates a lawsuit, or edits one when the page address carries an id. Editing
 * locks the form, reads the lawsuit, fills the fields and then loads clients and team, which
 * complete what is still blank. Submitting checks the CNJ number, saves and returns to the panel.
 */
import { nomeDaArea } from '../../shared/areas.js';
import { validar } from '../../shared/cnj.js';
import { hoje } from '../../shared/datas.js';
import { comoTexto, mensagemDe } from '../../shared/texto.js';
import { $ } from '../base/elementos.js';
import { money, parseReais } from '../base/formatos.js';
import { mascaraMoeda } from '../base/mascara-moeda.js';
import { ocupar, toast, toastDeSaida } from '../base/mensagens.js';
import { AREAS_JURIDICAS, DEPARTAMENTOS_SUGERIDOS } from '../panel/areas-juridicas.js';
import { criarAreaInput } from '../panel/sugestoes-area.js';
import { ligarCampoCNJ } from './campo-cnj.js';
import { campo, formulario } from './campos-processo.js';
import { idDaPagina, lerProcesso } from './dados-processo.js';
import { carregarEquipe, lerAdvogadosProcesso } from './equipe-processo.js';
import { carregarClientes } from './vinculo-cliente.js';

const salvar = $('salvarProcesso');
/**
 * Each name must be both a key of the lawsuit record and the name of a form control.
 */
const CAMPOS = [
  'cliente',
  'numero',
  'juizo',
  'linkTribunal',
  'cpfCnpj',
  'status',
  'supervisor',
  'abertura',
  'observacoes',
  'percentualHonorarios',
  'riscoPerda',
];
function preencher(processo) {
  for (const nome of CAMPOS) campo(nome).value = comoTexto(processo[nome] || '');
  for (const nome of ['area', 'departamento']) campo(nome).value = nomeDaArea(processo[nome]);
  campo('valorCausa').value = processo.valorCausa ? money(processo.valorCausa) : '';
}
async function inicializarCamposProcesso(processo) {
  try {
    const [clientes, colaboradores, departamentos] = await Promise.all([
      vestorin.listarClientes(),
      vestorin.listarRegistros('colaboradores'),
      vestorin.listarRegistros('departamentos'),
    ]);
    carregarClientes(clientes, processo);
    carregarEquipe(colaboradores, departamentos, processo);
  } catch (erro) {
    console.error(erro);
    toast(erro, true);
  }
}
function abandonar(mensagem) {
  toastDeSaida(mensagem, true);
  // `replace` drops this page from the history, so going back does not return to it.
  location.replace('painel.html?modulo=processos');
}
async function abrir() {
  if (!idDaPagina) {
    campo('abertura').value = hoje();
    return inicializarCamposProcesso();
  }
  $('tituloPagina').textContent = 'Editar Processo';
  salvar.textContent = 'Salvar Alterações';
  formulario.inert = true;
  const processo = await lerProcesso(idDaPagina);
  if (!processo) return abandonar('Processo não encontrado.');
  // Filling comes first because `carregarEquipe` keeps a department and supervisor already
  // present, and `carregarClientes` may search by the name and document in the form.
  preencher(processo);
  await inicializarCamposProcesso(processo);
  formulario.inert = false;
}
/**
 * Later keys win: the parsed amount replaces the masked text from the form, and the lawyers come
 * from the team module's state.
 */
const lerFormulario = () => ({
  ...Object.fromEntries(new FormData(formulario)),
  valorCausa: parseReais(campo('valorCausa').value),
  advogadosIds: lerAdvogadosProcesso(),
});
async function gravar() {
  if (idDaPagina) await vestorin.atualizarProcesso({ ...lerFormulario(), id: idDaPagina });
  else await vestorin.salvarProcesso(lerFormulario());
  // Locked only after the save succeeds, so an error leaves the form editable and the 450 ms
  // before leaving cannot bring a second submission.
  formulario.inert = true;
  toastDeSaida(idDaPagina ? 'Processo atualizado com sucesso.' : 'Processo salvo com sucesso.');
  const sucesso = idDaPagina ? 'atualizado' : 'cadastrado';
  setTimeout(() => location.assign(`painel.html?modulo=processos&sucesso=${sucesso}`), 450);
}
formulario.addEventListener('submit', (evento) => {
  evento.preventDefault();
  // An empty number passes, since `validar` accepts it.
  if (!validar(campo('numero').value)) return toast('Número CNJ inválido.', true);
  ocupar(salvar, () => gravar().catch((erro) => toast(`Erro ao salvar: ${mensagemDe(erro)}`, true)));
});
// `parentElement` is read before the call moves the field into its wrapper, so the wrapper lands
// in the original parent.
campo('area').parentElement.append(criarAreaInput(campo('area'), AREAS_JURIDICAS));
campo('departamento').parentElement.append(criarAreaInput(campo('departamento'), DEPARTAMENTOS_SUGERIDOS));
ligarCampoCNJ(campo('numero'));
mascaraMoeda(campo('valorCausa'));
// A focused number input can change its value on wheel; losing focus lets the page scroll instead.
campo('percentualHonorarios').addEventListener('wheel', () => campo('percentualHonorarios').blur(), { passive: true });
campo('valorCausa').addEventListener('blur', () => {
  if (!parseReais(campo('valorCausa').value)) campo('valorCausa').value = '';
});
abrir().catch((erro) => {
  console.error(erro);
  abandonar('Não foi possível carregar os dados para edição.');
});
