import { somenteDigitos } from '../../shared/texto.js';
import type { AbrirJanela } from '../janela/janela-consulta.js';
import type { Leitura } from '../leitura/resposta-da-leitura.js';
import { criarAcompanhar } from './acompanhar.js';
import type { Banco, Dependencias } from './dependencias.js';
import { criarBusca } from './por-busca.js';
import { criarConsultaPorNumero, urlConsulta } from './por-numero.js';

type Comum = Pick<Dependencias, 'catalogo' | 'identificar'> & { banco: Banco };

/**
 * Consultations of the courts' public pages: one at a time, asked for by the lawyer or made for the lawsuits that he
 * follows. Nothing here answers a verification, signs in, or repeats a search over several courts.
 */
export function criarConsultas(comum: Comum) {
  const { catalogo } = comum;
  const leituras = new Map<string, Leitura>();
  return {
    /** A service on one opener of windows. With null for the bank it reads and stores nothing. */
    criar(abrirJanelaCaptura: AbrirJanela, banco: Banco | null = comum.banco) {
      const { sistemaDe } = comum.banco;
      const dependencias = { ...comum, sistemaDe, banco: banco ?? undefined, leituras, abrirJanelaCaptura };
      return { consultar: criarConsultaPorNumero(dependencias), buscar: criarBusca(dependencias) };
    },
    acompanhar: criarAcompanhar({ ...comum, leituras }),
    /** Whether a number's court can be consulted. */
    suportado: (numero: string): boolean => catalogo.doNumero(somenteDigitos(numero)) !== null,
    urlConsulta: (numero: string) => urlConsulta(catalogo, numero),
  };
}

export type Consultas = ReturnType<typeof criarConsultas>;
export type ServicoDeConsulta = ReturnType<Consultas['criar']>;
