/*
 * Builds one form per migration row that needs review and passes corrections or discards to the
 * caller's `acoes`. Typed text is stored in `digitados`, a map keyed by row number that the caller
 * owns, so forms rebuilt with the same map show it again. After a rebuild, irParaLinha can return
 * focus to the right row.
 */
import { btn, card, el } from '../base/elementos.js';

const CAMPOS = [
  ['cliente', 'Cliente'],
  ['numero', 'Número CNJ'],
  ['area', 'Área jurídica'],
  ['responsavel', 'Responsável'],
  ['cpfCnpj', 'CPF/CNPJ'],
  ['status', 'Status'],
  ['abertura', 'Data abertura'],
  ['observacoes', 'Observações'],
];
function campoDaLinha([campo, rotulo], { linha, valores }, digitados) {
  const entrada = campo === 'observacoes' ? Object.assign(el('textarea'), { rows: 1 }) : el('input');
  entrada.name = campo;
  entrada.setAttribute('aria-label', `${rotulo} linha ${linha}`);
  // Typed text wins over the imported value. Since ?? skips only null and undefined, a field the
  // user emptied stays empty, with the imported value visible as placeholder.
  entrada.value = digitados.get(linha)?.[campo] ?? valores[campo] ?? '';
  entrada.placeholder = valores[campo] ?? '';
  // Merges into the row's earlier entries, so only fields the user touched are passed on: editing
  // just cliente yields { cliente: ... }.
  entrada.addEventListener('input', () => digitados.set(linha, { ...digitados.get(linha), [campo]: entrada.value }));
  const grupo = el('label', rotulo);
  grupo.append(entrada);
  return grupo;
}
function blocoDaLinha(pendente, digitados, acoes) {
  const { linha, motivo } = pendente;
  const bloco = el('form', void 0, 'review-entry');
  const titulo = `Linha ${linha} — ${motivo}`;
  bloco.dataset.linha = String(linha);
  // Lets irParaLinha focus the form from code without adding it to the tab order.
  bloco.tabIndex = -1;
  bloco.setAttribute('aria-label', titulo);
  bloco.addEventListener('submit', (evento) => {
    evento.preventDefault();
    acoes.corrigir(linha, digitados.get(linha) ?? {});
  });
  const grade = el('div', void 0, 'campos');
  grade.append(...CAMPOS.map((campo) => campoDaLinha(campo, pendente, digitados)));
  // The first button has no explicit type and so submits the form, as does Enter in a single-line
  // field.
  const botoes = el('div', void 0, 'botoes');
  botoes.append(
    el('button', 'Corrigir e reanalisar', 'btn'),
    btn('Descartar esta linha', () => acoes.descartar(linha), 'danger'),
  );
  bloco.append(el('h3', titulo), grade, botoes);
  return bloco;
}
function revisarLinhas(analise, digitados, acoes) {
  const { pendenciasParaRevisao: linhas, contagem } = analise;
  if (!linhas.length) return [];
  // The analysis may carry fewer rows than it counted; the note then tells the user how many are
  // shown.
  const faltam = linhas.length < contagem.pendencias;
  const quadro = card(
    'Pendentes de conferência — revisão linha a linha',
    ...(faltam ? [el('span', `Exibindo ${linhas.length} de ${contagem.pendencias}`, 'dica')] : []),
  );
  quadro.append(
    el(
      'p',
      'Cada registro abaixo exige correção ou descarte explícito. Nenhum registro inválido será importado silenciosamente.',
      'faixa',
    ),
    ...linhas.map((linha) => blocoDaLinha(linha, digitados, acoes)),
  );
  return [quadro];
}
function irParaLinha(previa, linha, campo) {
  const blocos = [...previa.querySelectorAll('.review-entry')];
  // Takes the first block at or after the row, else the last one. With blocks 3 and 8, row 5 leads
  // to 8 and row 9 also to 8. With no blocks left, focus goes to the table.
  const bloco = blocos.find(({ dataset }) => Number(dataset.linha) >= linha) ?? blocos.at(-1);
  const entrada = campo && bloco?.querySelector(`[name="${campo}"]`);
  (entrada || bloco || previa.querySelector('.table-scroll'))?.focus();
}

export { irParaLinha, revisarLinhas };
