import { permite } from '../../shared/server/permissoes.js';
import { btn, card, comDetalhe, el } from '../base/elementos.js';
import { plural } from '../base/formatos.js';
import { ocupar } from '../base/mensagens.js';
import { addTD, irAoRegistro, tab } from '../base/tabela.js';

const O_QUE_MUDA = 'Gerentes veem todas as cópias de clientes e processos. Abra-as também a quem vai trabalhar nelas.';

/** Lets colleagues into all copies from a desktop at once: one by one it would take weeks. Nothing where there are none. */
export async function quadroDeAcessos(): Promise<HTMLElement | undefined> {
  const [{ vinculos }, lidos] = await Promise.all([
    vestorin.operacionalEquipe(),
    vestorin.operacionalAcessosAsCopias(),
  ]);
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
          mostrar(await vestorin.operacionalAbrirCopias({ usuarioId: usuarioId!, ler: !todas }));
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
