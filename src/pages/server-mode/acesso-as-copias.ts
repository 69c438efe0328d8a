/*
 * Draws a table of colleagues in which all copies are opened or closed to one person at a time.
 * `quadroDeAcessos` reads the team and the counts; each button then changes the access, and the
 * answer has the shape of the first reading, so `mostrar` draws the table from it again. Before
 * opening, `abrirTodas` asks `copiasEscondidasDe` which copies belong to restricted records that
 * this person can't see, and lets the user decide about them.
 */
import { permite } from '../../shared/server/permissoes.js';
import { escolher } from '../base/dialogo.js';
import { btn, card, comDetalhe, el } from '../base/elementos.js';
import { plural } from '../base/formatos.js';
import { ocupar } from '../base/mensagens.js';
import { addTD, irAoRegistro, tab } from '../base/tabela.js';
import { lerColegas } from './registros/ainda-a-vista.js';
import { criarPares } from './registros/copias.js';
import { lerRegistros } from './registros/ler-registros.js';

const O_QUE_MUDA = 'Gerentes veem todas as cópias de clientes e processos. Abra-as também a quem vai trabalhar nelas.';

/** Copies of what the office hides from somebody: let into all of them, he would read it there. */
async function copiasEscondidasDe(usuarioId: string) {
  const porTipo = (['clientes', 'processos'] as const).map(async (tipo) => {
    const [registros, quemVe] = await Promise.all([lerRegistros(tipo), lerColegas(tipo)]);
    const copiasDe = criarPares(tipo, registros);
    // Records with an `origem` are left out here and come in only as the copies that `copiasDe`
    // finds.
    const restritos = registros.filter(({ origem, visibilidade }) => !origem && visibilidade === 'restrito');
    const copias = restritos.map(async (registro) => {
      const suas = copiasDe(registro);
      // Where a record has no copies nobody is asked who sees it, which saves a request; the
      // result is an empty list either way.
      const ve = suas.length > 0 && (await quemVe(registro)).some((colega) => colega.usuarioId === usuarioId);
      return ve ? [] : suas;
    });
    // A copy found through two restricted records counts once. The `Set` compares objects, so this
    // holds as long as `copiasDe` hands out the same object both times.
    return [...new Set((await Promise.all(copias)).flat())].map(({ id, titulo }) => ({ tipo, registroId: id, titulo }));
  });
  return (await Promise.all(porTipo)).flat();
}

/**
 * Opens all copies to somebody, or all but those of restricted records. Whom one was closed to by itself, it stays closed.
 * Answers nothing where its user has gone back.
 */
async function abrirTodas(usuarioId: string, nome: string) {
  const restritas = await copiasEscondidasDe(usuarioId);
  if (restritas.length) {
    const quantas = plural(
      restritas.length,
      'cópia é de cliente ou processo restrito',
      'cópias são de clientes ou processos restritos',
    );
    // Names at most three: with 5 copies the question shows three titles and '…', with 3 it shows
    // them all without it.
    const titulos = restritas.slice(0, 3).map(({ titulo }) => titulo);
    const quais = `${titulos.join(', ')}${restritas.length > titulos.length ? '…' : ''}`;
    const caminho = await escolher(
      `${quantas}: ${quais}. Abrir também a ${nome}?`,
      ['todas', 'Abrir todas'],
      ['outras', 'Abrir só as outras'],
    );
    // Leaves before anything has been changed, so the table on the page is still right.
    if (!caminho) return undefined;
    if (caminho === 'outras') {
      // The restricted copies are closed to this person first, one after the other, and only then
      // are all opened. In the other order they would be open in between, and a failure halfway
      // would leave them so; here a failure keeps the general opening from being reached.
      for (const { tipo, registroId } of restritas) {
        const acesso = { tipo, registroId, usuarioId, ler: false, editar: false };
        await vestorin.operacionalConcederAcessoRegistro(acesso);
      }
    }
  }
  return vestorin.operacionalAbrirCopias({ usuarioId, ler: true });
}

/** Lets colleagues into all copies from a desktop at once: one by one it would take weeks. Nothing where there are none. */
export async function quadroDeAcessos(): Promise<HTMLElement | undefined> {
  const [{ vinculos }, lidos] = await Promise.all([
    vestorin.operacionalEquipe(),
    vestorin.operacionalAcessosAsCopias(),
  ]);
  // Only those with a `usuarioId` pass, which is what the `usuarioId!` in the button relies on.
  const pessoas = vinculos.filter(({ ativo, perfil, usuarioId }) => ativo && perfil === 'colaborador' && usuarioId);
  if (!lidos.total) return undefined;
  const quadro = card('Abrir as cópias aos colegas');
  const lista = el('div', undefined, 'lista');
  quadro.append(el('p', O_QUE_MUDA), lista);

  function mostrar({ total, porPessoa }: typeof lidos): void {
    const copias = plural(total, 'cópia', 'cópias');
    const tabela = tab(['Colaborador', 'Vê agora', 'Ações'], pessoas, (linha, pessoa) => {
      const { usuarioId, nome, email, permissoes } = pessoa;
      const { quantas = 0, negadas = 0 } = porPessoa.find((um) => um.usuarioId === usuarioId) ?? {};
      // Copies closed to this person alone count as settled: with 10 in total, 8 seen and 2
      // closed, 8 + 2 reaches 10 and the button offers to close. Someone who sees none is still
      // offered to open, even with all 10 closed.
      const todas = quantas > 0 && quantas + negadas >= total;
      const falta = permite(permissoes, 'processos', 'visualizar') ? '' : ' · sem permissão para ver processos';
      addTD(linha, comDetalhe(el('b', nome), email + falta));
      const ve =
        quantas === total && total > 1 ? `Todas as ${copias}` : `${quantas.toLocaleString('pt-BR')} de ${copias}`;
      addTD(
        linha,
        comDetalhe(el('span', ve), negadas ? `${negadas} fechada${negadas > 1 ? 's' : ''} só para esta pessoa` : ''),
      );
      const mudar = btn(todas ? 'Fechar todas' : 'Abrir todas', () =>
        ocupar(mudar, async () => {
          const agora = todas
            ? await vestorin.operacionalAbrirCopias({ usuarioId: usuarioId!, ler: false })
            : await abrirTodas(usuarioId!, nome);
          if (!agora) return;
          mostrar(agora);
          // Comes after `mostrar`, which has replaced every row, the pressed button's among them.
          irAoRegistro(pessoa.id, lista);
        }),
      );
      addTD(linha, mudar);
    });
    lista.replaceChildren(pessoas.length ? tabela : el('p', 'Inclua primeiro os colegas, em Colaboradores.', 'dica'));
  }
  mostrar(lidos);
  return quadro;
}
