import type { RegistroEscritorio, TipoDeRegistro } from '../../../shared/server/registros.js';
import { rotular } from '../../base/campos.js';
import { btn, caixaDeMarcar, card, el, selectOptions, vazio } from '../../base/elementos.js';
import { ocupar } from '../../base/mensagens.js';

const COMUM = 'Toda a equipe vê este registro. Aqui você escolhe quem, além do autor e dos gerentes, também o altera.';

/** Lets single members of the office see or change a restricted record, or change one that all of them see. */
export async function renderAcessos(tipo: TipoDeRegistro, { id, visibilidade }: RegistroEscritorio, area: HTMLElement) {
  const { vinculos } = await vestorin.operacionalEquipe();
  const pessoas = vinculos.filter(({ ativo, perfil, usuarioId }) => ativo && perfil === 'colaborador' && usuarioId);
  const quadro = card('Acesso individual');
  area.append(quadro);
  if (!pessoas.length) return quadro.append(vazio('O escritório ainda não tem colaboradores ativos.'));

  const pessoa = selectOptions(
    el('select'),
    pessoas.map(({ usuarioId, nome, email }) => [usuarioId!, `${nome} · ${email}`]),
  );
  const { caixa: editar, rotulo: marcar } = caixaDeMarcar('Permitir edição');
  if (visibilidade === 'escritorio') {
    quadro.append(el('p', COMUM, 'dica'));
    editar.checked = true;
    marcar.hidden = true;
  }
  const resposta = el('p');
  resposta.setAttribute('role', 'status');
  const controles = el('fieldset');
  const conceder = (ler: boolean) =>
    ocupar(controles, async () => {
      resposta.textContent = '';
      const acesso = { registroId: id, usuarioId: pessoa.value, ler, editar: ler && editar.checked };
      await vestorin.operacionalConcederAcessoRegistro({ tipo, ...acesso });
      resposta.textContent = ler ? 'Acesso concedido.' : 'Acesso revogado.';
    });
  const botoes = el('div', undefined, 'botoes');
  botoes.append(
    btn('Conceder', () => conceder(true), 'primary'),
    btn('Revogar', () => conceder(false), ''),
  );
  controles.append(rotular('Colaborador', 'colaborador', pessoa), marcar, botoes);
  quadro.append(controles, resposta);
}
