import type { AbrirTela } from '../shared/consultation/tela-tribunal.js';
import type { Pedido } from '../shared/pedidos.js';
import type { DadosDoEvento, EVENTOS } from '../shared/ponte.js';
import type {
  AbrirCaminho,
  AbrirEndereco,
  Avisar,
  Copiar,
  Dialogos,
  ImprimirPdf,
  LerSaida,
  ProtecaoDeSegredos,
} from '../shared/sistema.js';
import type { Configuracao } from './configuracao.js';

/** What the services receive of the application and of the platform; each names only what it needs. */
export interface Ambiente {
  /** The data folder; every store and service keeps its files there. */
  pasta: string;
  configuracao: Configuracao;
  empacotado: boolean;
  /** The version that runs. */
  versao: string;
  /** Starts a program that outlives the application; fails when it doesn't start. */
  executar(programa: string, argumentos: readonly string[]): Promise<void>;
  /** Pushes an event to every open window. */
  empurrar<E extends keyof typeof EVENTOS>(evento: E, dados: DadosDoEvento<E>): void;
  /** Pushes an event to the one window that asked for something. */
  responderAosPoucos<E extends keyof typeof EVENTOS>(pedido: Pedido, evento: E, dados: DadosDoEvento<E>): void;
  /** Brings the window to the front, or opens one. */
  trazerParaFrente(): void;
  /** Quits as soon as the page that asked for it has its answer. */
  sair(): void;
  dialogos: Dialogos;
  abrirCaminho: AbrirCaminho;
  abrirEndereco: AbrirEndereco;
  /** Shows a file in the system's file manager. */
  revelar(caminho: string): Promise<void>;
  /** Opens a court's page out of sight. */
  abrirTela: AbrirTela;
  avisar: Avisar;
  copiar: Copiar;
  imprimirPdf: ImprimirPdf;
  lerSaida: LerSaida;
  protecao: ProtecaoDeSegredos;
}
