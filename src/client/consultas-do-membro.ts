import type { ResultadoAdvocaciaAberta } from '../shared/documents/ia.js';
import type { Atendentes } from '../shared/pedidos.js';
import type { pedidosDeConsultaDoMembro } from '../shared/server/pesquisa-e-revisao.js';
import type { AbrirEndereco } from '../shared/sistema.js';
import type { ClienteOperacional } from './cliente-operacional.js';

interface Opcoes {
  operacional: Pick<ClienteOperacional, 'status'>;
  /** Counts the searches of everybody who uses this computer. */
  limitarAcervo(): void;
  pesquisarAcervo(tema: unknown): Promise<ResultadoAdvocaciaAberta>;
  /** The address of an official source, or null. */
  validarFonte(endereco: unknown): string | null;
  abrirEndereco: AbrirEndereco;
}

/** What the core itself looks up and opens for the members of an office on a server. */
export function atendentesDeConsultaDoMembro({
  operacional,
  ...opcoes
}: Opcoes): Atendentes<typeof pedidosDeConsultaDoMembro> {
  async function exigirMembro(): Promise<void> {
    const { ativado } = await operacional.status();
    if (!ativado) throw new Error('Peça ao gerente do escritório que inclua você na equipe.');
  }
  return {
    async operacionalPesquisarAdvocacia(_pedido, tema) {
      await exigirMembro();
      opcoes.limitarAcervo();
      return opcoes.pesquisarAcervo(tema);
    },
    async operacionalAbrirFonteAdvocacia(_pedido, url) {
      await exigirMembro();
      const fonte = opcoes.validarFonte(url);
      if (!fonte) throw new Error('Este endereço não é de uma fonte oficial');
      return opcoes.abrirEndereco(fonte);
    },
  };
}
