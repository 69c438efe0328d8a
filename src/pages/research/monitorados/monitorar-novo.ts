import { X } from 'lucide';
import { respondeuNaVez, respondidoEm } from '../../../shared/consultation/conferencia.js';
import type { AcompanhamentoDjen } from '../../../shared/consultation/monitoramento.js';
import { normalizar } from '../../../shared/identificadores.js';
import { MAIOR_TRECHO, numeroColado } from '../../../shared/research/classificacao.js';
import { somenteDigitos } from '../../../shared/texto.js';
import { confirmar } from '../../base/dialogo.js';
import { btn, btnIcone, el } from '../../base/elementos.js';
import { momento, plural } from '../../base/formatos.js';
import { ocupar, tentar, toast } from '../../base/mensagens.js';
import { juntar } from '../textos.js';

/** Draws the list afresh, with the lawsuit in sight that was just added. */
type AoMudar = (novo?: string) => Promise<unknown>;

/** Follows a lawsuit. What the sources hold of it arrives a little later. */
export async function monitorarProcesso(numero: string, aoMudar: AoMudar): Promise<void> {
  await vestorin.bancoMonitorar(numero, true);
  toast('Processo monitorado. Buscando os dados…');
  await aoMudar(numero);
  vestorin
    .bancoAtualizarUm(numero)
    .then((resposta) => {
      if (!resposta.atualizado) toast(`Não foi possível consultar agora: ${resposta.erro}`, true);
      return aoMudar();
    })
    .catch(() => undefined);
}

/** One field with its button; what was taken in leaves the field. */
export function formularioDeUmCampo(
  exemplo: string,
  nome: string,
  adicionar: (texto: string) => Promise<unknown>,
): HTMLElement {
  const campo = el('input');
  campo.maxLength = MAIOR_TRECHO;
  campo.placeholder = exemplo;
  campo.setAttribute('aria-label', nome);
  const botao = el('button', 'Monitorar', 'btn');
  const formulario = el('form', undefined, 'pesquisa');
  formulario.append(campo, botao);
  formulario.addEventListener('submit', (evento) => {
    evento.preventDefault();
    const digitado = campo.value;
    ocupar(botao, async () => {
      await adicionar(numeroColado(digitado.trim()));
      // Somebody may be typing the next one already.
      if (campo.value === digitado) campo.value = '';
    });
  });
  return formulario;
}

/** Watches the gazette for a lawyer: the first answer, which tells how things stand, comes at once. */
export async function monitorarOab(valor: string, aoMudar: AoMudar): Promise<void> {
  const { id } = await vestorin.adicionarAcompanhamento({ tipo: 'oab', valor });
  toast('OAB monitorada. A partir de agora você será avisado do que for novo.');
  await aoMudar();
  // A failure stands beside the registration.
  vestorin
    .verificarAcompanhamento(id)
    .catch(() => undefined)
    .then(() => aoMudar());
}

/** Takes a lawsuit's number or a lawyer's registration. */
export const formularioDeMonitorar = (aoMudar: AoMudar): HTMLElement =>
  formularioDeUmCampo(
    'Número CNJ do processo ou sua OAB (ex.: 123456/RJ)',
    'Número do processo ou OAB para monitorar',
    async (texto) => {
      const digitos = somenteDigitos(texto);
      if (!texto) throw new Error('Informe o número CNJ do processo ou a sua OAB (123456/UF).');
      if (/[a-z]{2}/i.test(texto) && digitos.length <= 9) {
        await monitorarOab(texto, aoMudar);
      } else if (digitos.length === 20) await monitorarProcesso(normalizar('cnj', digitos), aoMudar);
      else throw new Error('Use o número CNJ completo (20 dígitos) ou a OAB no formato 123456/UF.');
    },
  );

/** What has to be known of a registration's last check. After a weekend it waits for the next one, and nothing failed. */
function comoEsta({ erro, ultimaConsultaEm, incompleta }: AcompanhamentoDjen): string | false {
  const ultima = respondidoEm(ultimaConsultaEm);
  if (!ultima) return 'ainda não conferida';
  if (erro) return `sem resposta desde ${momento(ultima)}`;
  if (!respondeuNaVez(ultima)) return `conferida até ${momento(ultima)}`;
  return incompleta === true && 'o DJEN só mostrou uma parte';
}

/** The registrations whose communications are followed, each with the way to stop. */
export function fichasDeOab(
  alvos: readonly AcompanhamentoDjen[],
  aoMudar: () => unknown,
  pesquisar: (oab: string) => unknown,
): HTMLElement {
  const caixa = el('div', undefined, 'botoes');
  const oabs = alvos.filter(({ tipo }) => tipo === 'oab');
  if (!oabs.length) {
    const dica =
      'Monitore também a sua OAB, para saber do que sai no DJEN em seu nome. Citações e intimações pessoais não saem lá: confira o Domicílio Judicial Eletrônico.';
    caixa.append(el('span', dica, 'dica'));
    return caixa;
  }
  caixa.append(el('span', 'Suas OABs:', 'dica'));
  for (const alvo of oabs) {
    const { id, valor, erro, ultimaConsultaEm, ultimoResultado, cobertura, incompleta } = alvo;
    const parar = () =>
      tentar(async () => {
        if (!(await confirmar(`Parar de monitorar a OAB ${valor}?`, 'Parar'))) return;
        await vestorin.removerAcompanhamento(id);
        aoMudar();
      });
    const ultima = respondidoEm(ultimaConsultaEm);
    const falta = erro || !ultima || incompleta;
    const ficha = el('span', juntar([`OAB ${valor}`, comoEsta(alvo)]), falta ? 'selo oab aviso' : 'selo oab');
    ficha.title = juntar([ultima && `conferida em ${momento(ultima)}`, erro]);
    const remover = btnIcone(X, `Remover OAB ${valor}`, parar);
    remover.title = 'Parar de monitorar';
    if (ultimoResultado) {
      // Also what was there already when the registration was entered: of that no alert tells.
      const ler = btn(plural(ultimoResultado, 'publicação', 'publicações'), () => pesquisar(valor));
      ler.title = `${cobertura} Ler o teor`;
      ficha.append(ler);
    }
    ficha.append(remover);
    caixa.append(ficha);
  }
  return caixa;
}
