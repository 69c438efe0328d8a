/*
 * Builds the dialogue in which colleagues are picked and a conversation is created on the server.
 * The ticked boxes are the only record of the choice: `escolhidos` reads them from the page each
 * time, to show or hide the group's name and again to send. The id that the server answers goes to
 * `abrir`.
 */
import { criarBusca } from '../base/busca.js';
import { rotular } from '../base/campos.js';
import { abrirDialogo } from '../base/dialogo.js';
import { caixaDeMarcar, comDetalhe, el, toolbarInput, vazio } from '../base/elementos.js';

/** Has colleagues chosen: one makes a conversation of two, more make a group, which gets a name. */
export async function criarConversaNova(abrir: (id: string) => unknown): Promise<void> {
  const equipe = await vestorin.operacionalChatEquipe();
  const colaboradores = equipe.colaboradores.toSorted((a, b) => a.nome.localeCompare(b.nome, 'pt-BR'));
  const campos = el('div', undefined, 'nova-conversa');
  if (!colaboradores.length) {
    campos.append(vazio('Ainda não há colegas neste escritório.'));
    return void abrirDialogo('Nova conversa', campos);
  }
  const busca = toolbarInput('Pesquisar colega');
  const lista = el('ul');
  const opcoes = new Map(
    colaboradores.map((colega) => {
      const { caixa: marca, rotulo } = caixaDeMarcar(comDetalhe(colega.nome, colega.email));
      marca.value = colega.id;
      const item = el('li');
      item.append(rotulo);
      lista.append(item);
      return [colega, item];
    }),
  );
  const encontrar = criarBusca(colaboradores, ({ nome, email }) => [nome, email]);
  busca.addEventListener('input', () => {
    const achados = new Set(encontrar(busca.value));
    // Rows are hidden, not removed: a colleague ticked before the search changed still counts as
    // chosen.
    for (const [colega, item] of opcoes) item.hidden = !achados.has(colega);
  });
  busca.addEventListener('keydown', (evento) => {
    if (evento.key !== 'Enter') return;
    // It would begin the conversation with whoever is chosen so far.
    evento.preventDefault();
    lista.querySelector<HTMLInputElement>('li:not([hidden]) input')?.focus();
  });
  const escolhidos = () => [...lista.querySelectorAll<HTMLInputElement>(':checked')].map(({ value }) => value);

  const nome = el('input');
  nome.maxLength = 100;
  const doGrupo = rotular('Nome do grupo', 'nomeDoGrupo', nome);
  doGrupo.hidden = true;
  lista.addEventListener('change', () => {
    doGrupo.hidden = escolhidos().length < 2;
  });

  campos.append(busca, lista, doGrupo);
  // Sent again because no answer came, it makes no second group.
  const chave = crypto.randomUUID();
  const fechar = abrirDialogo('Nova conversa', campos, {
    rotulo: 'Iniciar conversa',
    async acao() {
      const participantes = escolhidos();
      if (!participantes.length) throw new Error('Escolha ao menos um colega.');
      // One id gives `individual` with an empty title, whatever the hidden name field still holds.
      // Two give `grupo`, whose name is measured after trimming: " ab " has two characters and is
      // refused.
      const grupo = participantes.length > 1;
      const titulo = grupo ? nome.value.trim() : '';
      if (grupo && titulo.length < 3) throw new Error('Informe o nome do grupo.');
      const tipo = grupo ? 'grupo' : 'individual';
      const { conversaId } = await vestorin.operacionalChatCriar({ tipo, titulo, participantes }, chave);
      // Reached only once the server has answered. If the call fails, the dialogue isn't closed
      // from here, and another try sends the same `chave`.
      fechar();
      await abrir(conversaId);
    },
  });
}
