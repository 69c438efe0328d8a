import { X } from 'lucide';
import type { AcompanhamentoDjen } from '../../../shared/consultation/monitoramento.js';
import { somenteDigitos } from '../../../shared/texto.js';
import { confirmar } from '../../base/dialogo.js';
import { btnIcone, el } from '../../base/elementos.js';
import { momento } from '../../base/formatos.js';
import { ocupar, tentar, toast } from '../../base/mensagens.js';
import { juntar } from '../textos.js';

export interface AcoesDoCadastro {
  acompanhado(numero: string): boolean;
  aoMudar(): Promise<unknown>;
}

/** Follows a lawsuit, also in the gazette. What the sources hold of it arrives a little later. */
export async function monitorarProcesso(numero: string, { acompanhado, aoMudar }: AcoesDoCadastro): Promise<void> {
  await vestorin.bancoMonitorar(numero, true);
  // The gazette refuses a number whose check digits are wrong; the lawsuit is followed all the same.
  if (!acompanhado(numero)) {
    await vestorin.adicionarAcompanhamento({ tipo: 'cnj', valor: numero }).catch(() => undefined);
  }
  toast('Processo monitorado. Buscando os dados nas fontes oficiais…');
  await aoMudar();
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
  campo.maxLength = 40;
  campo.placeholder = exemplo;
  campo.setAttribute('aria-label', nome);
  const botao = el('button', 'Monitorar', 'btn');
  const formulario = el('form', undefined, 'pesquisa');
  formulario.append(campo, botao);
  formulario.addEventListener('submit', (evento) => {
    evento.preventDefault();
    ocupar(botao, async () => {
      await adicionar(campo.value.trim());
      campo.value = '';
    });
  });
  return formulario;
}

/** Takes a lawsuit's number or a lawyer's registration. */
export const formularioDeMonitorar = (acoes: AcoesDoCadastro): HTMLElement =>
  formularioDeUmCampo(
    'Número do processo (CNJ) ou sua OAB (ex.: 123456/RJ)',
    'Número do processo ou OAB para monitorar',
    async (texto) => {
      const digitos = somenteDigitos(texto);
      if (!texto) throw new Error('Informe o número do processo (CNJ) ou a sua OAB (123456/UF).');
      if (/[a-z]{2}/i.test(texto) && digitos.length <= 9) {
        await vestorin.adicionarAcompanhamento({ tipo: 'oab', valor: texto });
        toast('OAB cadastrada. A 1ª verificação cria a referência; os avisos vêm das publicações seguintes.');
        await acoes.aoMudar();
      } else if (digitos.length === 20) await monitorarProcesso(digitos, acoes);
      else throw new Error('Use o número CNJ completo (20 dígitos) ou a OAB no formato 123456/UF.');
    },
  );

/** The registrations whose communications are followed, each with the way to stop. */
export function fichasDeOab(alvos: readonly AcompanhamentoDjen[], aoMudar: () => unknown): HTMLElement {
  const caixa = el('div', undefined, 'botoes');
  const oabs = alvos.filter(({ tipo }) => tipo === 'oab');
  if (!oabs.length) {
    const dica =
      'Dica: cadastre a sua OAB (ex.: 123456/RJ) no campo acima para receber as suas intimações publicadas no DJEN.';
    caixa.append(el('span', dica, 'dica'));
    return caixa;
  }
  caixa.append(el('span', 'Suas OABs (intimações do DJEN):', 'dica'));
  for (const { id, valor, estado, erro, ultimaConsultaEm } of oabs) {
    const parar = () =>
      tentar(async () => {
        if (!(await confirmar(`Parar de acompanhar as publicações da OAB ${valor}?`, 'Parar'))) return;
        await vestorin.removerAcompanhamento(id);
        aoMudar();
      });
    const ficha = el('span', `OAB ${valor}`, erro ? 'selo oab aviso' : 'selo oab');
    const quando = ultimaConsultaEm && `última verificação ${momento(ultimaConsultaEm)}`;
    ficha.title = juntar([estado || 'Nunca verificado', erro, quando]);
    const remover = btnIcone(X, `Remover OAB ${valor}`, parar);
    remover.title = 'Parar de acompanhar esta OAB';
    ficha.append(remover);
    caixa.append(ficha);
  }
  return caixa;
}
