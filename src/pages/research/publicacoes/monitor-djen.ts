/*
 * Shows the gazette's alerts above a card with the registrations and lawsuit numbers being
 * watched, and lets its user add, remove or check them. Adding, removing and checking each send
 * their request first and then call the same drawing function, which reads both lists afresh, so
 * nothing is kept between drawings. That function reports its own reading errors in the alert
 * area; errors of the actions are left to the helpers around the buttons and the form.
 */
import type { AcompanhamentoDjen } from '../../../shared/consultation/monitoramento.js';
import { somenteDigitos } from '../../../shared/texto.js';
import { confirmar } from '../../base/dialogo.js';
import { btn, card, el, vazio } from '../../base/elementos.js';
import { momento, plural } from '../../base/formatos.js';
import { emPalavras, ocupar, tentar, toast } from '../../base/mensagens.js';
import { registro, registros } from '../central/central-opcoes.js';
import { caixaDeAlertas, lerAlertas, numeroDoProcesso } from '../monitorados/alertas.js';
import { formularioDeUmCampo } from '../monitorados/monitorar-novo.js';
import { juntar } from '../textos.js';

/** The watch of the national gazette by itself, where followed lawsuits have no place on the page. */
export async function renderMonitorDjen(area: HTMLElement, pesquisar?: (numero: string) => unknown): Promise<void> {
  const cartao = card('Monitorados no DJEN');
  const alertas = el('div', undefined, 'area');
  const alvos = el('div', undefined, 'area');
  // The handler names the button it belongs to, which works because it runs only on a press, when
  // the constant has been set.
  const verificar = btn('Conferir agora', () => ocupar(verificar, verificarAgora), '');
  cartao.querySelector('header')!.append(verificar);
  cartao.append(
    el(
      'p',
      'Conferido a cada 6 horas, com o Vestorin aberto. Citações e intimações pessoais não saem no DJEN: confira o Domicílio Judicial Eletrônico.',
      'dica',
    ),
    formularioDeAlvo(desenhar),
    alvos,
  );
  area.append(alertas, cartao);

  async function desenhar(): Promise<void> {
    try {
      // Both are needed before anything is replaced. If either fails, the message takes the place
      // of the alerts and the list of watched entries stays as it was.
      const [lidos, acompanhados] = await Promise.all([lerAlertas(), vestorin.listarAcompanhamentos()]);
      const verProcesso = (numero: string) => pesquisar?.(numero);
      alertas.replaceChildren(caixaDeAlertas(lidos, { verProcesso, aoMudar: desenhar }));
      const semAlvos = 'Nada é monitorado. Informe acima a sua OAB, para saber do que sai em seu nome.';
      alvos.replaceChildren(
        acompanhados.length ? registros(acompanhados.map((alvo) => comoRegistro(alvo, desenhar))) : vazio(semAlvos),
      );
    } catch (erro) {
      alertas.replaceChildren(el('p', `Não foi possível ler as novidades: ${emPalavras(erro)}`, 'faixa'));
    }
  }

  async function verificarAgora(): Promise<void> {
    // The answer is either a sign that a check is already running or the counts of this one.
    // Counts without any check or failure mean that nothing was due.
    const passada = await vestorin.alertasVerificarAgora();
    if ('ocupado' in passada) toast('A conferência já está em andamento.');
    else toast(passada.verificados || passada.falhas ? contar(passada) : 'Tudo já foi conferido há pouco.');
    // Also done when another check was already running, since that one may have brought alerts by
    // now.
    await desenhar();
  }
  await desenhar();
}

function contar(passada: { verificados: number; referencias: number; novos: number; falhas: number }): string {
  const { verificados, referencias, novos, falhas } = passada;
  // "No news" is claimed only where something was checked, nothing was new and none was checked
  // for the first time. With 3 checked and 1 failure the parts are the 3 checked, "sem novidades"
  // and the 1 failure; with 2 of them first-time checks, "sem novidades" is left out.
  const nenhuma = verificados > 0 && !referencias && 'sem novidades';
  const novidades = novos ? plural(novos, 'novidade', 'novidades') : nenhuma;
  return `${juntar([
    verificados && plural(verificados, 'conferido', 'conferidos'),
    referencias && `${referencias} pela primeira vez`,
    novidades,
    falhas && plural(falhas, 'falha', 'falhas'),
  ])}.`;
}

const formularioDeAlvo = (aoMudar: () => Promise<unknown>): HTMLElement =>
  formularioDeUmCampo('Sua OAB (ex.: 123456/RJ) ou número CNJ', 'OAB ou número CNJ para monitorar', async (valor) => {
    // Two letters in a row, as in 123456/RJ, make it an OAB registration; everything else is taken
    // for a CNJ number and must then have twenty digits.
    const tipo = /[a-z]{2}/i.test(valor) ? 'oab' : 'cnj';
    // An empty value has been classed as a number by now, so it is caught before the count of
    // digits and gets its own message.
    if (!valor) throw new Error('Informe a sua OAB (123456/UF) ou o número do processo.');
    if (tipo === 'cnj' && somenteDigitos(valor).length !== 20) {
      throw new Error('Use a OAB no formato 123456/UF, ou um número CNJ de 20 dígitos.');
    }
    // The value goes out as it was typed; the digits were extracted only to count them.
    await vestorin.adicionarAcompanhamento({ tipo, valor });
    toast('A partir de agora você será avisado do que for novo.');
    await aoMudar();
  });

function comoRegistro(alvo: AcompanhamentoDjen, aoMudar: () => Promise<unknown>): HTMLElement {
  const { id, tipo, valor, estado, ultimaConsultaEm } = alvo;
  const nome = tipo === 'oab' ? `OAB ${valor}` : numeroDoProcesso(valor);
  const remover = () =>
    tentar(async () => {
      // Turning down the question ends it here, with no request and no new drawing.
      if (!(await confirmar(`Parar de monitorar ${nome}?`, 'Parar'))) return;
      await vestorin.removerAcompanhamento(id);
      await aoMudar();
    });
  return registro(
    nome,
    [juntar([estado || 'Ainda não conferido', ultimaConsultaEm && `últ. ${momento(ultimaConsultaEm)}`])],
    [btn('Remover', remover)],
  );
}
