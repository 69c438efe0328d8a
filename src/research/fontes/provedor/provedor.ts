import { readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { gravarArquivo } from '../../../disk/arquivo.js';
import { agoraIso } from '../../../shared/datas.js';
import { PROVEDORES, type Provedor, type ResumoProvedor } from '../../../shared/research/provedor.js';
import type { ProtecaoDeSegredos } from '../../../shared/sistema.js';
import { comoTexto, somenteDigitos } from '../../../shared/texto.js';
import { membros } from '../campos.js';
import { consultarEscavador } from './escavador.js';
import { consultarJudit } from './judit.js';
import type { RespostaDoProvedor, Ritmo } from './servico.js';

const CONSULTAS = { judit: consultarJudit, escavador: consultarEscavador };

const eProvedor = (valor: unknown): valor is Provedor => typeof valor === 'string' && Object.hasOwn(PROVEDORES, valor);

/** A key travels in a header, which takes nothing else; what the HTTP client refuses, it quotes. */
const eChave = (chave: string): boolean => /^[\x21-\x7e]{10,4096}$/.test(chave);

interface Contexto {
  pasta: string;
  protecao: Pick<ProtecaoDeSegredos, 'cifrar' | 'decifrar'>;
  /** Whether secrets can be protected on this computer. */
  cofreDisponivel(): boolean;
  /** How long a query may take, and how often a provider may be asked. */
  ritmo?: Ritmo;
}

const RITMO: Ritmo = { tempoMs: 20_000, intervaloMs: 1500, intervaloPollMs: 2500 };

/** The office's own subscription to a paid service. It is off until a provider and a key are there. */
export function criar({ pasta, protecao, cofreDisponivel, ritmo = RITMO }: Contexto) {
  const arquivoDaEscolha = join(pasta, 'provedor-externo.v1.json');
  const arquivoDaChave = join(pasta, 'provedor-externo-chave.v1.json');

  function gravar(arquivo: string, conteudo: object): void {
    gravarArquivo(arquivo, JSON.stringify({ versao: 1, ...conteudo, atualizadoEm: agoraIso() }), {
      criarPasta: true,
      modo: 0o600,
      modoDaPasta: 0o700,
    });
  }

  /** The members of a file; none when it can't be read. */
  function ler(arquivo: string): Record<string, unknown> {
    try {
      return membros(JSON.parse(readFileSync(arquivo, 'utf8')));
    } catch {
      return {};
    }
  }

  function provedorEscolhido(): Provedor | '' {
    const { provedor } = ler(arquivoDaEscolha);
    return eProvedor(provedor) ? provedor : '';
  }

  function lerChave(): string {
    const { versao, valor } = ler(arquivoDaChave);
    if (versao !== 1 || typeof valor !== 'string' || !cofreDisponivel()) return '';
    try {
      return protecao.decifrar(Buffer.from(valor, 'base64'));
    } catch {
      // Protected for another user, or on another computer.
      return '';
    }
  }

  function resumo(): ResumoProvedor {
    const provedor = provedorEscolhido();
    const temChave = lerChave() !== '';
    return {
      provedor,
      provedores: Object.keys(PROVEDORES).filter(eProvedor),
      cofreDisponivel: cofreDisponivel(),
      temChave,
      ativo: provedor !== '' && temChave,
    };
  }

  /** Chooses the provider; none switches the source off and leaves the key. */
  function configurar(escolha: unknown): void {
    const provedor = comoTexto(escolha).trim().toLowerCase();
    if (provedor && !eProvedor(provedor)) {
      throw new Error(`Provedor não suportado. Use: ${Object.keys(PROVEDORES).join(', ')}.`);
    }
    gravar(arquivoDaEscolha, { provedor });
  }

  function definirChave(valor: unknown): void {
    if (!cofreDisponivel()) {
      throw new Error('Este computador não tem onde guardar a chave com segurança.');
    }
    const chave = comoTexto(valor).trim();
    if (!eChave(chave)) throw new Error('Esta chave não é válida.');
    const cifrada = protecao.cifrar(chave).toString('base64');
    if (!cifrada) throw new Error('Não foi possível guardar a chave.');
    gravar(arquivoDaChave, { valor: cifrada });
  }

  const removerChave = (): void => rmSync(arquivoDaChave, { force: true });

  async function consultar(valor: unknown): Promise<RespostaDoProvedor> {
    const provedor = provedorEscolhido();
    if (!provedor) throw new Error('Nenhuma fonte paga foi escolhida.');
    if (!cofreDisponivel()) {
      throw new Error('Este computador não tem onde guardar a chave com segurança.');
    }
    const chave = lerChave();
    if (!chave) throw new Error('Falta a chave da fonte paga.');
    if (!eChave(chave)) throw new Error('Esta chave não é válida.');
    const numero = somenteDigitos(valor);
    if (numero.length !== 20) throw new Error('A fonte paga só pesquisa pelo número CNJ, com 20 dígitos.');
    return CONSULTAS[provedor]({ numero, chave, ...ritmo });
  }

  /** Asks for one lawsuit, to see whether provider and key work. */
  async function testar(numero: unknown): Promise<{ ok: true; encontrados: number; detalhe: string }> {
    const { itens, detalhe } = await consultar(numero);
    return { ok: true, encontrados: itens.length, detalhe };
  }

  return { resumo, configurar, definirChave, removerChave, testar };
}

export type ProvedorExterno = ReturnType<typeof criar>;
