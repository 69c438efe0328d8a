import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { calcularJudicial } from '../agenda-finance/prazos/prazo-judicial.js';
import { criarServidorCentral } from '../central-servidor/servidor.js';
import { lerConfiguracao } from './configuracao.js';
import { criarServicosDoServidor } from './servicos-do-servidor.js';

/** Starts the office server, a process of its own beside any desktop. */
const arquivo = process.env.VESTORIN_CENTRAL_DB || join(homedir(), 'Vestorin Servidor', 'escritorio.db');
const pasta = dirname(arquivo);
const configuracao = lerConfiguracao({
  ambiente: process.env,
  pastaAplicativo: import.meta.dirname,
  pasta,
  empacotado: true,
});
const servidor = criarServidorCentral({
  arquivo,
  servicos: {
    ...criarServicosDoServidor({ pasta, configuracao }),
    calcularPrazo: (entrada) => calcularJudicial(entrada),
  },
});
const porta = await servidor.iniciar({ porta: 4680 });
console.log(`Servidor do escritório em http://127.0.0.1:${porta}, com os dados em ${arquivo}`);
