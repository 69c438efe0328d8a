import { comPonto } from '../../../shared/escrita.js';
import { agrupar } from '../../../shared/listas.js';
import type { AnaliseMigracao, CampoMigracao, LinhaPendente, PorCampo } from '../../../shared/store/migracao.js';
import { btn, card, el } from '../../base/elementos.js';

const CAMPOS: readonly (readonly [campo: CampoMigracao, rotulo: string])[] = [
  ['cliente', 'Cliente'],
  ['numero', 'Número CNJ'],
  ['area', 'Área jurídica'],
  ['responsavel', 'Responsável'],
  ['cpfCnpj', 'CPF ou CNPJ'],
  ['status', 'Situação'],
  ['abertura', 'Data de abertura'],
  ['observacoes', 'Observações'],
];

/** What the user typed, by line of the file. Each answer redraws every line, so it has to be kept outside of them. */
export type Digitados = Map<number, PorCampo>;

const POUCAS = 20;

/** What most of many lines wait for is mended in their file, not line by line. */
function oQueFazer(linhas: readonly LinhaPendente[]): string {
  const grupos = agrupar(linhas, ({ motivo }) => motivo.split(/[:\d]/)[0]!);
  const [comum] = [...grupos.values()].find((grupo) => grupo.length * 2 > linhas.length) ?? [];
  if (!comum || linhas.length <= POUCAS) return 'Corrija ou descarte cada uma delas.';
  return `A maioria espera pelo mesmo: ${comPonto(comum.motivo)} Acerte isso na planilha e escolha o arquivo de novo.`;
}

interface Acoes {
  corrigir(linha: number, campos: PorCampo): unknown;
  descartar(linha: number): unknown;
}

/** The field of a line, filled with what was last typed there, else with what the file says. */
function campoDaLinha(
  [campo, rotulo]: (typeof CAMPOS)[number],
  { linha, valores }: LinhaPendente,
  digitados: Digitados,
): HTMLElement {
  // Notes have lines, which a field of one line would join.
  const entrada = campo === 'observacoes' ? Object.assign(el('textarea'), { rows: 1 }) : el('input');
  entrada.name = campo;
  entrada.setAttribute('aria-label', `${rotulo} linha ${linha}`);
  entrada.value = digitados.get(linha)?.[campo] ?? valores[campo] ?? '';
  // An emptied field leaves in force what the file says, so it goes on showing it.
  entrada.placeholder = valores[campo] ?? '';
  entrada.addEventListener('input', () => digitados.set(linha, { ...digitados.get(linha), [campo]: entrada.value }));
  const grupo = el('label', rotulo);
  grupo.append(entrada);
  return grupo;
}

function blocoDaLinha(pendente: LinhaPendente, digitados: Digitados, acoes: Acoes): HTMLElement {
  const { linha, motivo } = pendente;
  const bloco = el('form', undefined, 'review-entry');
  const titulo = `Linha ${linha} — ${motivo}`;
  bloco.dataset.linha = String(linha);
  bloco.tabIndex = -1;
  bloco.setAttribute('aria-label', titulo);
  bloco.addEventListener('submit', (evento) => {
    evento.preventDefault();
    // Only what was typed: the rest of the line is better known to the core.
    acoes.corrigir(linha, digitados.get(linha) ?? {});
  });

  const grade = el('div', undefined, 'campos');
  grade.append(...CAMPOS.map((campo) => campoDaLinha(campo, pendente, digitados)));
  const botoes = el('div', undefined, 'botoes');
  botoes.append(
    el('button', 'Conferir de novo', 'btn'),
    btn('Descartar esta linha', () => acoes.descartar(linha), 'danger'),
  );
  bloco.append(el('h3', titulo), grade, botoes);
  return bloco;
}

/** The lines that can't be imported as they are, each with its fields. */
export function revisarLinhas(analise: AnaliseMigracao, digitados: Digitados, acoes: Acoes): HTMLElement[] {
  const { pendenciasParaRevisao: linhas, contagem, ausentes } = analise;
  // Where a column is missing, only a few lines are corrected sooner than their file.
  if (!linhas.length || (ausentes.length && linhas.length > POUCAS)) return [];
  const faltam = linhas.length < contagem.pendencias;
  const quadro = card(
    'Linhas a corrigir',
    ...(faltam ? [el('span', `Exibindo ${linhas.length} de ${contagem.pendencias}`, 'dica')] : []),
  );
  quadro.append(el('p', oQueFazer(linhas)), ...linhas.map((linha) => blocoDaLinha(linha, digitados, acoes)));
  return [quadro];
}

/**
 * Leads on from a line: to itself while it waits, else to the next one, else to the lawsuits that are ready (never to
 * the button below them, which a hurried Enter would press). Whoever mends one field in line after line stays in it.
 */
export function irParaLinha(previa: HTMLElement, linha: number, campo?: string | null): void {
  const blocos = [...previa.querySelectorAll<HTMLElement>('.review-entry')];
  const bloco = blocos.find(({ dataset }) => Number(dataset.linha) >= linha) ?? blocos.at(-1);
  const entrada = campo && bloco?.querySelector<HTMLElement>(`[name="${campo}"]`);
  (entrada || bloco || previa.querySelector<HTMLElement>('.table-scroll'))?.focus();
}
