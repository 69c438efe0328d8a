import { hoje, momentoLocal } from '../../shared/datas.js';
import type { Dados } from '../../shared/pedidos.js';
import { nomeDaArea } from '../../shared/store/areas.js';
import { ativo } from '../../shared/store/carteira-processos.js';
import { aPassarDe } from '../../shared/store/em-nome-de.js';
import { ePrevisao } from '../../shared/store/lancamentos.js';
import type { Processo } from '../../shared/store/processos.js';
import { comoTexto } from '../../shared/texto.js';
import { limitarData } from '../base/campos.js';
import { $, link } from '../base/elementos.js';
import { mostrarErrosNosCampos, recusarNoCampo } from '../base/erros-de-campo.js';
import { erroDeDocumento, money, parseReais, plural } from '../base/formatos.js';
import { mascaraMoeda } from '../base/mascara-moeda.js';
import { ocupar, toast, toastDeSaida } from '../base/mensagens.js';
import { protegerRascunho } from '../base/rascunho.js';
import { criarAreaInput } from '../base/sugestoes.js';
import { AREAS_JURIDICAS, DEPARTAMENTOS_SUGERIDOS } from '../panel/cadastros/areas-juridicas.js';
import { erroDeCNJ, ligarCampoCNJ } from './campo-cnj.js';
import { campo, formulario } from './campos-processo.js';
import { idDaPagina, intitularProcesso, lerProcesso, voltaAoPainel, voltaAosDetalhes } from './dados-processo.js';
import { carregarEquipe, lerAdvogadosProcesso, registrarDono } from './equipe-processo.js';
import { carregarClientes, esclarecerCliente } from './vinculo-cliente.js';

const salvar = $<HTMLButtonElement>('salvarProcesso')!;
const deDetalhes = new URLSearchParams(location.search).has('de');
const volta = deDetalhes && idDaPagina ? voltaAosDetalhes(idDaPagina) : voltaAoPainel();

/** What the client's own record calls otherwise. */
const DO_CLIENTE: Readonly<Record<string, string>> = { nome: 'cliente', documento: 'cpfCnpj' };

/** The fields that show a stored lawsuit as it is; the others are filled once clients and people are known. */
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
] as const satisfies readonly (keyof Processo)[];

function preencher(processo: Processo): void {
  const situacao = campo<HTMLSelectElement>('status');
  // An import brings states of its own: what the form doesn't offer, it would lose.
  const oferecidas = [...situacao.options].map(({ value }) => value);
  if (processo.status && !oferecidas.includes(processo.status)) situacao.add(new Option(processo.status));
  for (const nome of CAMPOS) campo(nome).value = comoTexto(processo[nome] || '');
  for (const nome of ['area', 'departamento'] as const) campo(nome).value = nomeDaArea(processo[nome]);
  campo('valorCausa').value = processo.valorCausa ? money(processo.valorCausa) : '';
}

/** Offers the clients and the people of the office; without them a lawsuit can't be saved, and the user reads why. */
async function inicializarCamposProcesso(processo?: Processo): Promise<void> {
  try {
    const [clientes, colaboradores, departamentos, { nomePerfil, colaboradorId }] = await Promise.all([
      vestorin.listarClientes(),
      vestorin.listarRegistros('colaboradores'),
      vestorin.listarRegistros('departamentos'),
      vestorin.obterConfiguracao(),
    ]);
    carregarClientes(clientes, processo);
    carregarEquipe(colaboradores, departamentos, colaboradorId ? '' : nomePerfil, processo);
  } catch (erro) {
    console.error(erro);
    toast(erro, true);
  }
}

function abandonar(mensagem: string): void {
  toastDeSaida(mensagem, true);
  location.replace('painel.html?modulo=processos');
}

async function abrir(): Promise<void> {
  if (!idDaPagina) {
    campo('abertura').value = hoje();
    return inicializarCamposProcesso();
  }
  // What somebody types before the stored lawsuit is there would be lost to it.
  formulario.inert = true;
  const processo = await lerProcesso(idDaPagina);
  if (!processo) return abandonar('Processo não encontrado.');
  antes = processo;
  intitularProcesso(processo, volta);
  $('tituloPagina')!.textContent = `Editar processo · ${processo.cliente}`;
  preencher(processo);
  await inicializarCamposProcesso(processo);
  formulario.inert = false;
}

const lerFormulario = (): Dados<Processo> => ({
  ...Object.fromEntries(new FormData(formulario)),
  valorCausa: parseReais(campo('valorCausa').value),
  advogadosIds: lerAdvogadosProcesso(),
});

/** The state in which the lawsuit was found. */
let antes: Processo | undefined;

/** A lawsuit may end before its fee comes, or without one: only the lawyer knows. */
async function sobreHonorarios(salvo: Processo): Promise<string> {
  if (ativo(salvo) || !antes || !ativo(antes) || !salvo.estimado) return '';
  const lancamentos = await vestorin.listarRegistros('financeiro').catch(() => []);
  return lancamentos.some((um) => um.processoId === salvo.id && ePrevisao(um))
    ? 'Os honorários estimados continuam em A receber: cancele-os no Financeiro se não vierem.'
    : '';
}

/** Whoever hands a lawsuit over keeps what he had to do for it, and each believes that the other does it. */
async function ficaComOutro({ id, responsavelId }: Processo): Promise<string> {
  if (!antes?.responsavelId || antes.responsavelId === responsavelId) return '';
  const daqui = ({ processoId }: { processoId: string }) => processoId === id;
  const [prazos, agenda] = await Promise.all([
    vestorin.listarRegistros('prazos'),
    vestorin.listarRegistros('agenda'),
  ]).catch(() => [[], []]);
  const registros = { prazos: prazos.filter(daqui), agenda: agenda.filter(daqui) };
  const { tarefas, compromissos } = aPassarDe({ id: antes.responsavelId }, registros, momentoLocal(new Date()));
  const quantos = tarefas.length + compromissos.length;
  const ficam = plural(quantos, 'prazo ou compromisso continua', 'prazos ou compromissos continuam');
  return quantos ? `${ficam} com ${antes.responsavel}.` : '';
}

async function gravar(): Promise<void> {
  if (!(await esclarecerCliente())) return;
  await registrarDono();
  const salvo = idDaPagina
    ? await vestorin.atualizarProcesso({ ...lerFormulario(), id: idDaPagina })
    : await vestorin.salvarProcesso(lerFormulario());
  guardado();
  // A second click before the page goes would register the lawsuit twice.
  formulario.inert = true;
  if (salvo.semPrevisao) {
    toastDeSaida('O processo foi salvo, mas a previsão de honorários não. Salve o processo de novo mais tarde.', true);
  } else {
    const mais = await Promise.all([ficaComOutro(salvo), sobreHonorarios(salvo)]);
    toastDeSaida(['Processo salvo.', ...mais].filter(Boolean).join(' '));
  }
  const codigo = encodeURIComponent(salvo.id);
  const daLista = `painel.html?modulo=processos&voltar=1&registro=${codigo}${idDaPagina ? '' : '&novo=1'}`;
  const novoEvento = `painel.html?modulo=agenda&novoEvento=1&processoId=${codigo}`;
  const comEvento = $<HTMLInputElement>('criarEvento')!.checked;
  location.assign(comEvento ? novoEvento : deDetalhes ? volta.para : daLista);
}

formulario.addEventListener('submit', (evento) => {
  evento.preventDefault();
  ocupar(salvar, () =>
    gravar().catch((erro) => {
      const marcado = recusarNoCampo(erro, (nome) => campo(DO_CLIENTE[nome] ?? nome));
      if (!marcado) toast(erro, true);
    }),
  );
});

campo('area').parentElement!.append(criarAreaInput(campo('area'), AREAS_JURIDICAS));
campo('departamento').parentElement!.append(criarAreaInput(campo('departamento'), DEPARTAMENTOS_SUGERIDOS));
ligarCampoCNJ(campo('numero'));
mascaraMoeda(campo('valorCausa'));
// The amount is optional: a field that was only passed through stays empty.
campo('valorCausa').addEventListener('blur', () => {
  if (!parseReais(campo('valorCausa').value)) campo('valorCausa').value = '';
});
mostrarErrosNosCampos(formulario, { cpfCnpj: erroDeDocumento, numero: erroDeCNJ });
limitarData(campo('abertura'));
salvar.before(link('Cancelar', volta.para, ''));
const guardado = protegerRascunho(formulario);
let digitado = false;
formulario.addEventListener('input', () => {
  digitado = true;
});
const aberto = abrir();
// What the form shows by itself is nobody's work yet, nor is the owner, who is chosen once his name is known.
guardado();
aberto
  .then(() => digitado || guardado())
  .catch((erro) => {
    console.error(erro);
    abandonar('Não foi possível carregar os dados para edição.');
  });
