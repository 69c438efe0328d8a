import { MAXIMO_DE_ACOMPANHADOS, type PedidoDeAcompanhamento } from '../../shared/consultation/consulta-tribunal.js';
import { comoRegistro, comoTexto, somenteDigitos } from '../../shared/texto.js';
import type { Dependencias } from './dependencias.js';

/** Puts the lawsuits that the lawyer chose in a court's list into the process bank, to be followed. */
export const criarAcompanhar =
  ({ catalogo, banco, leituras }: Pick<Dependencias, 'catalogo' | 'banco' | 'leituras'>) =>
  ({ itens, sigla = '', cliente }: PedidoDeAcompanhamento): { acompanhados: number; monitorados: number } => {
    if (!banco) throw new Error('Banco de processos indisponível.');
    // A court lists each appeal of a lawsuit, all under its number.
    const feitos = new Set<string>();
    banco.deUmaVez(() => {
      for (const item of itens.slice(0, MAXIMO_DE_ACOMPANHADOS)) {
        const numero = somenteDigitos(comoRegistro(item)?.numero);
        if (numero.length !== 20 || feitos.has(numero)) continue;
        const leitura = leituras.get(numero);
        const tribunal = catalogo.doNumero(numero)?.sigla ?? sigla;
        const achado = { numero, tribunal, classe: '', orgao: '', fontes: [`${tribunal} — busca no tribunal`] };
        banco.registrarResultado(leitura ?? { itens: [], processos: [achado] }, {
          origem: leitura ? 'assistida' : 'busca-tribunal',
          monitorar: true,
        });
        // A list's line says nothing about what the lawsuit's own page asks for.
        if (leitura && !leitura.itens[0]?.leituraResumo) banco.definirVerificacao(numero, leitura.falta ?? null);
        banco.monitorar(numero, true);
        banco.anotar(numero, { resumo: comoTexto(item.resumo), cliente: cliente ?? undefined });
        feitos.add(numero);
      }
    });
    return { acompanhados: feitos.size, monitorados: feitos.size };
  };
