import { unwatchFile, watchFile } from 'node:fs';
import { dirname } from 'node:path';
import { criarServidorCentral } from '../central-servidor/servidor.js';
import { executarComando, PRIMEIRO_PASSO, temEscritorio } from '../central-servidor/terminal.js';
import { confiarNoSistema } from '../platform/certificados-do-sistema.js';
import { mensagemDe } from '../shared/texto.js';
import { avisoDeVencimento } from './certificado-do-servidor.js';
import { lerConfiguracao } from './configuracao.js';
import { type ConfiguracaoDoServidor, lerConfiguracaoDoServidor } from './configuracao-do-servidor.js';
import { criarServicosDoServidor } from './servicos-do-servidor.js';

/** Starts the office server, a process of its own beside any desktop, or does what its terminal asks. */
async function principal([comando, ...argumentos]: readonly string[]): Promise<void> {
  const configuracao = lerConfiguracaoDoServidor(process.env);
  // Before anything asks for the day.
  process.env.TZ = configuracao.fuso;
  // The office's data and their copies are for this account alone.
  process.umask(0o077);
  if (comando === undefined) return iniciar(configuracao);
  console.log(await executarComando(configuracao, comando, argumentos));
}

const PORTAS_RECUSADAS: Readonly<Record<string, (pedido: ConfiguracaoDoServidor) => string>> = {
  EADDRINUSE: ({ porta }) => `A porta ${porta} já está em uso: escolha outra em VESTORIN_CENTRAL_PORTA`,
  EACCES: ({ porta }) =>
    `O sistema não deixa esta conta usar a porta ${porta}: escolha outra em VESTORIN_CENTRAL_PORTA`,
  EADDRNOTAVAIL: ({ endereco }) => `Este computador não tem o endereço ${endereco} de VESTORIN_CENTRAL_ENDERECO`,
};

const DIA_MS = 24 * 60 * 60_000;

async function iniciar(configuracao: ConfiguracaoDoServidor): Promise<void> {
  confiarNoSistema();
  const { arquivo, certificado, endereco, porta, atrasDeProxy } = configuracao;
  const pasta = dirname(arquivo);
  const servidor = criarServidorCentral({
    arquivo,
    tls: certificado?.ler(),
    atrasDeProxy,
    servicos: criarServicosDoServidor({
      pasta,
      configuracao: lerConfiguracao({
        ambiente: process.env,
        pastaAplicativo: import.meta.dirname,
        pasta,
        empacotado: true,
      }),
    }),
  });
  const aberta = await servidor.iniciar({ porta, endereco }).catch(async (falha) => {
    await servidor.parar();
    throw new Error(PORTAS_RECUSADAS[falha.code]?.(configuracao) ?? falha.message);
  });
  // One request or one search that fails in a way that nobody foresaw must not close the office to everybody.
  process.on('uncaughtException', (falha) => console.error('Falha inesperada:', falha));
  console.log(`Servidor do escritório em ${certificado ? 'https' : 'http'}://${endereco || '*'}:${aberta}`);
  console.log(`Os dados estão em ${arquivo}`);
  if (!temEscritorio(servidor.db)) console.log(PRIMEIRO_PASSO);

  const renovar = () => {
    try {
      const atual = certificado!.ler();
      servidor.trocarCertificado(atual);
      const aviso = avisoDeVencimento(atual.cert);
      if (aviso) console.warn(aviso);
    } catch (falha) {
      // The key may still be on its way; the old certificate serves until then.
      console.error('Certificado novo ainda não aceito:', mensagemDe(falha));
    }
  };
  if (certificado) {
    renovar();
    setInterval(renovar, DIA_MS).unref();
  }
  for (const parte of certificado?.arquivos ?? []) watchFile(parte, { interval: 60_000, persistent: false }, renovar);

  const encerrar = async () => {
    for (const parte of certificado?.arquivos ?? []) unwatchFile(parte, renovar);
    await servidor.parar();
    // A search that waits for a slow source would keep the process for minutes.
    process.exit();
  };
  // The first signal ends it in order, a second one at once.
  for (const sinal of ['SIGINT', 'SIGTERM'] as const) process.once(sinal, () => void encerrar());
}

await principal(process.argv.slice(2)).catch((falha) => {
  console.error(mensagemDe(falha));
  process.exitCode = 1;
});
