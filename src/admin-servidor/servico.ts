import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { prepararEncerramento } from '../http/encerramento.js';
import { criarLimitador } from '../http/limitador.js';
import { criarLimiteDePesquisas } from '../http/limite-de-pesquisas.js';
import { criarQuadro } from '../http/quadro.js';
import { erro } from '../http/recusa.js';
import { emailValido } from '../http/seguranca.js';
import { agoraIso } from '../shared/datas.js';
import { criarAdministradores } from './administracao/administradores.js';
import { iniciar as prepararComercial } from './administracao/comercial.js';
import { abrirArquivos, lerEstado } from './arquivos.js';
import { iniciar as prepararAcordos } from './escritorio/acordos.js';
import { iniciar as prepararContas } from './escritorio/contas.js';
import { eventos, init as prepararConversas } from './escritorio/conversas.js';
import { exigirMembro } from './escritorio/membros.js';
import { criar as criarMonitor } from './escritorio/monitor-006-local.js';
import type { ContaOperacional, EstadoAdministrativo } from './estado.js';
import type { Local, PesquisaPublica } from './local.js';
import { ROTAS } from './rotas.js';
import { criarSessoes, formaDeToken } from './sessoes.js';

/** Each subject creates its section of the state and checks the shape of what it finds. */
const PREPAROS: readonly ((estado: EstadoAdministrativo) => void)[] = [
  prepararComercial,
  prepararContas,
  prepararAcordos,
  prepararConversas,
];

interface Opcoes {
  diretorio: string;
  /** Who may become the owner of the administration, with the token that was chosen for it. */
  ownerEmail: string;
  bootstrapToken: string;
  /** 0 lets the system choose. */
  porta?: number;
  pesquisa: PesquisaPublica;
}

function carregar(diretorio: string): EstadoAdministrativo {
  const estado = structuredClone(lerEstado(diretorio) ?? { accounts: [], invitations: [] }) as EstadoAdministrativo;
  if (!Array.isArray(estado.accounts) || !Array.isArray(estado.invitations)) {
    throw new Error('Base administrativa inválida');
  }
  for (const preparar of PREPAROS) preparar(estado);
  return estado;
}

/**
 * The office server of a single computer: the API of the central server and the administration console over one file.
 * Nothing listens before `iniciar`, and nothing is written before the first change.
 */
export function criarServico({ diretorio, ownerEmail, bootstrapToken, porta = 0, pesquisa }: Opcoes) {
  if (!diretorio || !emailValido(ownerEmail) || typeof bootstrapToken !== 'string' || bootstrapToken.length < 24) {
    throw new Error('Configuração de segurança incompleta: diretório, proprietário e token único de bootstrap');
  }
  const arquivos = abrirArquivos(diretorio);
  const estado = carregar(diretorio);
  const sessoes: Local['sessoes'] = criarSessoes();

  const base = {
    estado,
    limitar: criarLimitador(),
    salvar: () => arquivos.gravarEstado(estado),
    auditar(acao: string, ator: string, detalhe: object = {}): void {
      const autor = estado.accounts.find(({ id }) => id === ator);
      const autorEmail = ator === 'sistema' ? 'Sistema' : (autor?.email ?? null);
      arquivos.anotar({ em: agoraIso(), acao, ator, autorEmail, detalhe });
    },
    auditoria: arquivos.ultimasNotas,
  };
  const administradores = criarAdministradores({ ...base, ownerEmail, bootstrapToken });
  function conta(token: string): ContaOperacional {
    const sessao = formaDeToken(token) ? sessoes.de(token) : undefined;
    if (!sessao) erro('Sessão do colaborador expirada', 401);
    const dona = estado.operacional.usuarios.find(({ id }) => id === sessao.usuarioId);
    return dona ?? erro('Conta não encontrada', 401);
  }
  const local: Local = {
    ...base,
    administradores,
    sessoes,
    pesquisa,
    limitarPesquisa: criarLimiteDePesquisas(),
    conta,
    conversas: eventos({ estado, conta }),
    monitor: criarMonitor({ state: estado, salvar: base.salvar, ...pesquisa.monitor }),
  };

  const server = criarQuadro({
    nome: 'Admin API:',
    rotas: ROTAS,
    contexto: local,
    antesDeCorpoGrande: ({ conta }, token) => exigirMembro(estado, conta(token)),
    semRota(_local, caminho, { token }) {
      const doEscritorio = caminho.startsWith('/v1/operacional/');
      (doEscritorio ? local : administradores).conta(token);
      erro(doEscritorio ? 'Recurso operacional indisponível' : 'Rota indisponível', 404);
    },
  });

  const encerrar = prepararEncerramento(server);

  return {
    server,
    /** What the routes work with. */
    local,
    getBase: () => estado,
    recuperarSenhaProprietarioLocal: administradores.recuperarSenhaProprietario,
    async iniciar(): Promise<AddressInfo> {
      server.listen(porta, '127.0.0.1');
      await once(server, 'listening');
      local.monitor.iniciar();
      return server.address() as AddressInfo;
    },
    async parar(): Promise<void> {
      local.conversas.parar();
      local.monitor.parar();
      await encerrar();
    },
  };
}

export type Servico = ReturnType<typeof criarServico>;
