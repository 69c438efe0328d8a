/*
 * Creates the updater once, when the handlers are built, and lets its timers and the pages'
 * requests share it. Where there is no updater, status and check answer that updating is off, and
 * installing fails.
 */
import { join } from 'node:path';
import type { pedidosDeAtualizacao } from '../../shared/atualizacao.js';
import type { Atendentes } from '../../shared/pedidos.js';
import { mensagemDe } from '../../shared/texto.js';
import type { Ambiente } from '../ambiente.js';
import { criar } from './atualizador.js';

const PRIMEIRA_VERIFICACAO = 30_000;
const ENTRE_VERIFICACOES = 6 * 3_600_000;

type Contexto = Pick<Ambiente, 'pasta' | 'empacotado' | 'versao' | 'executar' | 'empurrar' | 'sair'> & {
  configuracao: { readonly contaUrl?: string };
};

/** Only an installed build that knows where its versions are published keeps itself current. */
function iniciarAtualizador({ pasta, configuracao, empacotado, versao, executar, empurrar, sair }: Contexto) {
  if (!empacotado || !configuracao.contaUrl) return undefined;
  try {
    const atualizador = criar({
      versaoAtual: versao,
      origem: configuracao.contaUrl,
      pasta: join(pasta, 'atualizacoes'),
      aoPronta: (nova) => empurrar('atualizacaoAoPronta', nova),
      sair,
      executar,
    });
    // Neither timer keeps the process alive. `verificar` can be passed bare, as it uses no `this`
    // and turns its failures into answers, so no rejection goes unhandled here.
    setTimeout(atualizador.verificar, PRIMEIRA_VERIFICACAO).unref();
    setInterval(atualizador.verificar, ENTRE_VERIFICACOES).unref();
    return atualizador;
  } catch (erro) {
    // An origin that is neither HTTPS nor this computer makes `criar` throw. The application must
    // still start, so updating is only switched off.
    console.warn('Atualização automática indisponível:', mensagemDe(erro));
    return undefined;
  }
}

/** Starts the updater where there is one, and answers the requests about new versions. */
export function atendentesDeAtualizacao(contexto: Contexto): Atendentes<typeof pedidosDeAtualizacao> {
  const atualizador = iniciarAtualizador(contexto);
  return {
    atualizacaoStatus: () => atualizador?.status() ?? { versaoAtual: contexto.versao, pronta: null, desligada: true },
    atualizacaoVerificar: () => atualizador?.verificar() ?? { nova: false, desligada: true },
    atualizacaoInstalar: () => {
      // Thrown at once rather than through a promise, unlike the failures of `instalar` itself.
      if (!atualizador) throw new Error('Este Vestorin não se atualiza sozinho.');
      return atualizador.instalar();
    },
  };
}
