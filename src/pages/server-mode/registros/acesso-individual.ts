/*
 * Draws a table of the office's collaborators with the access each has to one record, and saves a
 * change once it is confirmed. Members and existing grants are read together; `escolhidos` keeps
 * the grants by user and is the one source for what each list shows. Whether the record is common
 * or restricted decides which levels exist and which one applies to somebody without a grant.
 */
import type { MembroDaEquipe } from '../../../shared/server/membros.js';
import { permite } from '../../../shared/server/permissoes.js';
import type { RegistroEscritorio, TipoDeRegistro } from '../../../shared/server/registros.js';
import { confirmar } from '../../base/dialogo.js';
import { card, comDetalhe, el, escolhaQueGuarda, vazio } from '../../base/elementos.js';
import { tentar } from '../../base/mensagens.js';
import { addTD, tab } from '../../base/tabela.js';
import { sessao } from '../sessao.js';

const COMUM = 'Toda a equipe vê. Gerentes, quem criou e quem você escolher aqui também alteram.';
const COMUM_NESTE_COMPUTADOR = 'Toda a equipe vê, e quem tem a permissão de alterar também altera.';
const RESTRITO = 'Só gerentes, quem criou e quem você escolher aqui veem.';

/**
 * The first part of each pair is the value of the choice, from which the rights sent to the server
 * are derived.
 */
const SEM = ['', 'Não vê'] as const;
const VE = ['ver', 'Vê'] as const;
const ALTERA = ['alterar', 'Vê e altera'] as const;

/** Shows who may see or change a record, and lets a manager decide it for each member of the office. */
export async function renderAcessos(tipo: TipoDeRegistro, registro: RegistroEscritorio, area: HTMLElement) {
  const { id, visibilidade, criadoPor } = registro;
  const [{ vinculos }, { acessos }] = await Promise.all([
    vestorin.operacionalEquipe(),
    vestorin.operacionalAcessosDoRegistro(tipo, id),
  ]);
  // Inactive members, other profiles and members without a user id are left out; the last
  // condition is what allows `usuarioId!` further down.
  const pessoas = vinculos.filter(({ ativo, perfil, usuarioId }) => ativo && perfil === 'colaborador' && usuarioId);
  const comum = visibilidade === 'escritorio';
  const quadro = card('Quem tem acesso');
  // The office service of a single computer knows no choice there.
  if (comum && !sessao.atual.modoCentral) {
    quadro.append(el('p', COMUM_NESTE_COMPUTADOR));
    return area.append(quadro);
  }
  quadro.append(el('p', comum ? COMUM : RESTRITO, 'dica'));
  // The lowest level comes first because `nivelDe` gives it to whoever has no grant: "Vê" on a
  // common record, "Não vê" on a restricted one.
  const niveis = comum ? ([VE, ALTERA] as const) : ([SEM, VE, ALTERA] as const);
  const nomes = new Map<string, string>(niveis);
  /** As they are now: a page of the list is drawn again whenever somebody turns to it. */
  const escolhidos = new Map<string, string>(
    acessos.map(({ usuarioId, editar }) => [usuarioId, editar ? ALTERA[0] : VE[0]]),
  );
  const nivelDe = (usuarioId: string): string => escolhidos.get(usuarioId) ?? niveis[0][0];

  function pintar(linha: HTMLTableRowElement, { usuarioId, nome, email, permissoes }: MembroDaEquipe): void {
    const pode = (acao: 'visualizar' | 'editar') => permite(permissoes, tipo, acao);
    // A grant and the member's general permission are separate, so the row names the missing one:
    // somebody who may view but not edit lawsuits gets "sem permissão para alterar processos".
    const falta = pode('editar') ? '' : ` · sem permissão para ${pode('visualizar') ? 'alterar' : 'ver'} ${tipo}`;
    addTD(linha, comDetalhe(el('b', nome), email + falta));
    if (usuarioId === criadoPor) return void addTD(linha, 'Criou: vê e altera');
    const lista = escolhaQueGuarda(`Acesso de ${nome}`, niveis, nivelDe(usuarioId!), (novo) =>
      tentar(async () => {
        // "Não vê" sends neither right, "Vê" reading alone, "Vê e altera" both.
        const dados = { ler: novo !== SEM[0], editar: novo === ALTERA[0] };
        const de = nomes.get(nivelDe(usuarioId!));
        try {
          // A press too many would give away a secret, or take from somebody what he works on.
          if (!(await confirmar(`Acesso de ${nome}: “${nomes.get(novo)}” em lugar de “${de}”?`, 'Mudar acesso')))
            return;
          await vestorin.operacionalConcederAcessoRegistro({ tipo, registroId: id, usuarioId: usuarioId!, ...dados });
          escolhidos.set(usuarioId!, novo);
        } finally {
          // Runs after success, refusal and failure alike. The map changes only once the server
          // has accepted, so a refused or failed choice jumps back to the former level.
          lista.value = nivelDe(usuarioId!);
        }
      }),
    );
    addTD(linha, lista);
  }
  quadro.append(
    pessoas.length
      ? tab(['Colaborador', 'Acesso'], pessoas, pintar)
      : vazio('O escritório ainda não tem colaboradores.'),
  );
  area.append(quadro);
}
