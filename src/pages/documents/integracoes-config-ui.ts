/*
 * Builds the dialog where somebody picks the AI that answers, stores or deletes the cloud key, and
 * reads how things stand. A change is sent first, and then the state is asked for again, so the
 * list shows what the program reports and not what was typed. Whether the cloud is offered is
 * settled once, when the dialog is built, and decides which controls are in it.
 */
import type { EstadoIntegracoes, ProvedorIA } from '../../shared/documents/ia.js';
import { rotular } from '../base/campos.js';
import { abrirDialogo, confirmar } from '../base/dialogo.js';
import { btn, el, selectOptions } from '../base/elementos.js';
import { emPalavras } from '../base/mensagens.js';

const situacaoDe = ({ provedorIA, modoHomologacao, verificacao }: EstadoIntegracoes): string =>
  provedorIA === 'openai' && !modoHomologacao ? 'desligada aqui' : verificacao.detalhe || 'ainda não conferida';

/**
 * The key's line is left out only where test mode is off and no key is stored; the search line
 * needs test mode.
 */
const descrever = (estado: EstadoIntegracoes): string[] => [
  `IA escolhida: ${estado.provedorIA === 'ollama' ? 'a deste computador (Ollama)' : 'OpenAI (serviço externo)'}`,
  ...(estado.modoHomologacao || estado.chaveIAConfigurada
    ? [`Chave da OpenAI: ${estado.chaveIAConfigurada ? 'guardada' : 'nenhuma'}`]
    : []),
  `Situação: ${situacaoDe(estado)}`,
  ...(estado.modoHomologacao
    ? [`Modo de homologação: ativo; pesquisa no DataJud ${estado.datajudLab ? 'habilitada' : 'desabilitada'}`]
    : []),
];

/** Chooses who answers the reviewer, keeps the cloud service's key, and shows how all of it stands. */
export async function abrirIntegracoes(aoFechar?: () => unknown): Promise<void> {
  const { nuvem, provedor: escolhido } = await vestorin.revisorEstado();
  const provedor = selectOptions(el('select'), [
    ['ollama', 'Ollama, neste computador — sem custo'],
    ...(nuvem ? [['openai', 'OpenAI — com chave, cobra por uso'] as const] : []),
  ]);
  const chave = el('input');
  chave.type = 'password';
  chave.autocomplete = 'off';
  chave.placeholder = 'sk-…';
  const estado = el('ul', undefined, 'linhas');
  const regiao = el('div');
  regiao.setAttribute('role', 'status');
  regiao.append(estado);

  const mostrar = (...linhas: string[]) => estado.replaceChildren(...linhas.map((linha) => el('li', linha)));
  // Refers to `excluir`, which is declared further down: the first call has to stay after that
  // declaration.
  async function atualizar(): Promise<void> {
    const antes = provedor.value;
    try {
      const atual = await vestorin.statusIntegracoes();
      // A program that doesn't answer takes seconds: whoever has chosen another one meanwhile means it.
      if (nuvem && provedor.value === antes) provedor.value = atual.provedorIA;
      // A key from a time when it was of use can still be taken away.
      excluir.hidden = !nuvem && !atual.chaveIAConfigurada;
      mostrar(...descrever(atual));
    } catch (erro) {
      // A failed query replaces the list with its reason and leaves the chosen AI and the delete
      // button as they were.
      mostrar(`Não foi possível consultar as integrações: ${emPalavras(erro)}`);
    }
  }
  // The second argument of `then` catches only a failed change; `atualizar` reports its own
  // failures. After a failed change the state isn't read again, so the reason stays in view.
  const mudar = (mudanca: () => Promise<unknown>) => mudanca().then(atualizar, (erro) => mostrar(emPalavras(erro)));

  async function salvarChave(): Promise<void> {
    // A field with nothing but spaces counts as empty, and an empty key means deletion, hence the
    // question first.
    const digitada = chave.value.trim();
    if (!digitada && !(await confirmar('O campo está vazio. Excluir a chave guardada?', 'Excluir', 'danger'))) return;
    // Emptied before the call, so after a failure the key has to be typed again.
    chave.value = '';
    await mudar(() => vestorin.configurarChaveIA(digitada));
  }

  const salvar = el('button', 'Salvar chave', 'btn primary');
  salvar.type = 'submit';
  const botoes = el('div', undefined, 'botoes');
  const excluir = btn('Excluir chave', () => mudar(() => vestorin.configurarChaveIA('')), 'danger');
  excluir.hidden = !nuvem;
  botoes.append(...(nuvem ? [salvar] : []), excluir);
  const conteudo = el('fieldset');
  // Where the cloud isn't offered but another AI than Ollama is still chosen, the selector appears
  // with Ollama alone, as the way back to it.
  conteudo.append(
    el(
      'p',
      `Quem responde no Revisor Jurídico. A IA deste computador não envia nada${nuvem ? '; a OpenAI recebe o texto' : ''}.`,
      'dica',
    ),
    ...(nuvem || escolhido !== 'ollama'
      ? [
          rotular('IA que responde', 'provedorIA', provedor),
          btn('Usar esta IA', () => mudar(() => vestorin.configurarProvedorIA(provedor.value as ProvedorIA)), ''),
        ]
      : []),
    ...(nuvem ? [rotular('Chave da OpenAI', 'chaveIA', chave)] : []),
    botoes,
    regiao,
  );
  abrirDialogo('Integrações', conteudo);
  if (aoFechar) conteudo.closest('dialog')!.addEventListener('close', aoFechar);
  // Without the cloud the key field is never put into the dialog, so its `form` is null and
  // nothing is bound.
  chave.form?.addEventListener('submit', (evento) => {
    evento.preventDefault();
    salvarChave();
  });
  // Not awaited: the dialog is open at once and the list fills in when the answer comes.
  atualizar();
}
