import { randomUUID } from 'node:crypto';
import { salvarEscritorio, salvarVinculo, vincularConta } from '../src/admin-servidor/administracao/comercial.js';
import type { Local, PesquisaPublica } from '../src/admin-servidor/local.js';
import { criarServico } from '../src/admin-servidor/servico.js';
import { SENHA_DE_NINGUEM } from '../src/http/seguranca.js';
import type { ContaDoServidor } from '../src/shared/acesso.js';
import { PADRAO_COLABORADOR, type Perfil, type Permissao } from '../src/shared/server/permissoes.js';
import { novaPasta } from './pasta-de-testes.js';

interface PessoaLocal extends ContaDoServidor {
  /** Of an open session. */
  token: string;
  vinculoId: string;
}

const DOCUMENTOS = { 'Prado & Lemos': '11222333000181', 'Dias Advogados': '52998224725' };

const novoEscritorioLocal = ({ estado }: Local, nome: keyof typeof DOCUMENTOS): string =>
  salvarEscritorio(estado, {
    nome,
    responsavel: nome,
    documento: DOCUMENTOS[nome],
    email: 'contato@pradolemos.adv.br',
    status: 'ativo',
  }).id;

/** A member with an open session; no password is derived, which would take most of a test's time. */
export function novaPessoaLocal(
  { estado, sessoes }: Local,
  escritorioId: string,
  nome: string,
  permissoes: readonly Permissao[] = PADRAO_COLABORADOR,
  perfil: Perfil = 'colaborador',
): PessoaLocal {
  const email = `${nome.toLowerCase().replace(/\W+/g, '.')}@pradolemos.adv.br`;
  const conta = { id: randomUUID(), email, nome, ...SENHA_DE_NINGUEM, criadoEm: new Date().toISOString() };
  estado.operacional.usuarios.push(conta);
  const vinculo = salvarVinculo(estado, { escritorioId, email, nome, perfil, permissoes, ativo: true });
  vincularConta(vinculo, conta);
  return { id: conta.id, email, nome, vinculoId: vinculo.id, token: sessoes.abrir({ usuarioId: conta.id }) };
}

/** Finds nothing, at once. */
export const semPesquisa: PesquisaPublica = {
  monitor: {
    ajustes: { ativo: false },
    consultas: { datajud: async () => [], djen: async () => [] },
    datajudHabilitado: () => false,
  },
  situacao: () => ({ habilitado: false, modo: 'desativado_pelo_operador', fonte: '', documentacao: '', politica: '' }),
  pesquisar: () => Promise.reject(new Error('Sem pesquisa neste teste')),
};

/**
 * The local office service with an office: its manager, a collaborator with the usual rights, one without any, and a
 * stranger. It doesn't listen: call `servico.iniciar()` for requests, or the operations with `servico.local`.
 */
export function escritorioLocal(diretorio = novaPasta(), pesquisa = semPesquisa) {
  const servico = criarServico({
    diretorio,
    ownerEmail: 'dono@pradolemos.adv.br',
    bootstrapToken: 'chave-de-primeiro-acesso',
    pesquisa,
  });
  const { local } = servico;
  const escritorioId = novoEscritorioLocal(local, 'Prado & Lemos');
  return {
    servico,
    local,
    estado: local.estado,
    escritorioId,
    helena: novaPessoaLocal(local, escritorioId, 'Helena Prado', [], 'gerente'),
    ana: novaPessoaLocal(local, escritorioId, 'Ana Lemos'),
    beto: novaPessoaLocal(local, escritorioId, 'Beto Reis', []),
    /** Manages another office. */
    carla: novaPessoaLocal(local, novoEscritorioLocal(local, 'Dias Advogados'), 'Carla Dias', [], 'gerente'),
  };
}
