import { type Cancelado, type Dados, local } from '../pedidos.js';
import type { ItemPesquisa } from './pesquisa.js';

/** A lawyer's access to a court's own system (MNI), as screens see it: its secrets never leave the core. */
export interface AcessoMNI {
  id: string;
  /** The court, by its alias in the court statistics search. */
  alias: string;
  rotulo: string;
  endereco: string;
  /** The lawyer's CPF, its middle hidden. */
  usuario: string;
  /** Whether an A1 certificate is kept with it. */
  certificado: boolean;
  atualizadoEm: string;
}

interface DadosAcessoMNI extends Pick<AcessoMNI, 'alias' | 'rotulo' | 'endereco' | 'usuario'> {
  /** Of the access to change. What is left empty then stays: CPF and password. */
  id?: string;
  senha: string;
}

/** A court's notice that no lawyer has acknowledged yet. */
export interface AvisoMNI {
  id: string;
  tipo: string;
  disponibilizadoEm: string;
  numero: string;
  destinatario: string;
}

export const pedidosDeMni = {
  mniListar: local<() => { cofreDisponivel: boolean; acessos: readonly AcessoMNI[] }>('mni:listar'),
  mniSalvar: local<(dados: Dados<DadosAcessoMNI>) => AcessoMNI>('mni:salvar'),
  mniRemover: local<(id: string) => { removido: true }>('mni:remover'),
  mniCertificado: local<(id: string, senha?: string, remover?: boolean) => AcessoMNI | Cancelado>('mni:certificado'),
  mniTestar: local<(id: string) => { ok: true; rotulo: string; pendentes: number }>('mni:testar'),
  mniAvisos: local<(id: string) => readonly AvisoMNI[]>('mni:avisos'),
  mniConsultar: local<(id: string, numero: string) => ItemPesquisa | null>('mni:consultar'),
};
