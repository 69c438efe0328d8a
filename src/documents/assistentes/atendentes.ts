/*
 * Answers the application's requests about AI by joining the saved provider, the live
 * configuration and the modules that do the work. Provider and key are read again when a request
 * needs them, so a change takes effect without new handlers. Questions to the cloud pass through
 * the usage control, which holds them to the caps, while those to the local model bypass it.
 * Searches of the public collection and cloud questions that use it draw on one limiter, which has
 * to run before the work starts.
 */
import type { EstadoIntegracoes, ParteAssistente, pedidosDeIA } from '../../shared/documents/ia.js';
import type { Atendentes, Pedido } from '../../shared/pedidos.js';
import type { AbrirEndereco, Dialogos, LerSaida } from '../../shared/sistema.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';
import { type AjustesIA, configuracao as configuracaoDaIA } from '../revisor/configuracao-ia.js';
import { verificar } from '../revisor/ia-backend.js';
import { revisar } from '../revisor/revisao-controlada.js';
import { lerArquivo } from '../revisor/revisor-juridico.js';
import { pesquisar } from './advocacia-aberta.js';
import * as assistenteLocal from './assistente-local.js';
import * as assistenteNuvem from './assistente-nuvem.js';
import type { EscritorioDoAssistente } from './contexto-selecionado.js';
import type { ControleIA } from './controle-ia-nuvem.js';
import { validarFonte } from './fonte-oficial.js';
import { ler, salvar } from './ia-preferencias-lab.js';
import type { Pedir } from './pedir.js';

interface Opcoes {
  pasta: string;
  /** Read at every request: the key changes while the application runs. */
  configuracao: {
    readonly modoHomologacao: boolean;
    readonly openaiApiKey?: string;
    readonly permitirDadosNaNuvem: boolean;
    readonly acervoUrl: string;
    readonly ia: AjustesIA;
  };
  controle: ControleIA;
  /**
   * Throws when there is no room left, so calling it is the whole check.
   */
  limitarAcervo: () => void;
  guardarChave: (chave: unknown) => { configurada: boolean };
  datajudHabilitado: () => boolean;
  escritorio: EscritorioDoAssistente;
  pedir: Pedir;
  lerSaida: LerSaida;
  dialogos: Dialogos;
  abrirEndereco: AbrirEndereco;
  /** Tells only the page that asked. */
  contarAQuemPediu: (pedido: Pedido, parte: ParteAssistente) => void;
}

export function atendentesDeIA(opcoes: Opcoes): Atendentes<typeof pedidosDeIA> {
  const { pasta, configuracao, controle, limitarAcervo, pedir } = opcoes;
  const paraAcervo = { pedir, acervoUrl: configuracao.acervoUrl };
  // The configuration travels as the same object, not as a copy of its fields, so a key that
  // changes later is seen by the cloud code.
  const paraNuvem = { ...opcoes, ...paraAcervo };
  // The spread comes first so that the saved provider and the current key win over whatever the
  // configured settings hold.
  const ajustes = (): AjustesIA => ({
    ...configuracao.ia,
    provedor: ler(pasta),
    chave: configuracao.openaiApiKey,
  });
  // A function, because the endpoint is worked out from settings that are read afresh on each
  // call.
  const paraLocal = () => ({ ...opcoes, endereco: configuracaoDaIA(ajustes()).endpoint });

  return {
    // An undefined `revisao` or `pesquisa` means that nothing blocks it; a word names what stands
    // in the way.
    revisorEstado() {
      const { modoHomologacao: nuvem, openaiApiKey, permitirDadosNaNuvem, acervoUrl } = configuracao;
      const provedor = ler(pasta);
      // Without a collection address the local provider can't search. 'acervo' is given while the
      // cloud is on, and 'nunca' when changing to it wouldn't help either.
      const semAcervo = nuvem ? 'acervo' : 'nunca';
      if (provedor === 'ollama') return { provedor, nuvem, pesquisa: acervoUrl ? undefined : semAcervo };
      if (!nuvem) return { provedor, nuvem, revisao: 'nuvem', pesquisa: acervoUrl ? 'nuvem' : 'nunca' };
      const pesquisa = openaiApiKey ? undefined : 'chave';
      // A missing key blocks both kinds of work and hides the question of sending documents:
      // without a key, both fields are 'chave' even if documents are not allowed out.
      return { provedor, nuvem, pesquisa, revisao: pesquisa ?? (permitirDadosNaNuvem ? undefined : 'dados') };
    },
    async revisorImportar({ janela }) {
      const caminho = await opcoes.dialogos.abrir({
        janela,
        titulo: 'Escolher o documento',
        filtro: { nome: 'Documentos Word ou PDF', extensoes: ['docx', 'pdf'] },
      });
      // Closing the dialog without a choice is an ordinary result, not an error.
      return caminho ? lerArquivo(caminho, opcoes.lerSaida) : { cancelado: true };
    },

    async revisorExecutar(_pedido, dados) {
      const { modoHomologacao, permitirDadosNaNuvem } = configuracao;
      // The provider may have been saved while the cloud was on, so the switch is checked again at
      // the time of use.
      if (!modoHomologacao && ler(pasta) === 'openai') {
        throw new Error('A OpenAI está desligada aqui. Escolha em Integrações a IA deste computador.');
      }
      return revisar(dados, { ...paraNuvem, ajustes: ajustes(), permitirDadosNaNuvem });
    },

    pesquisarAdvocaciaAberta(_pedido, tema) {
      // Taken before the search, so one that fails afterwards still uses its place.
      limitarAcervo();
      return pesquisar(tema, paraAcervo);
    },
    abrirFonteAdvocacia(_pedido, url) {
      const fonte = validarFonte(url);
      if (!fonte) throw new Error('Este endereço não é de uma fonte oficial');
      // Opens what the validation returned, not the text that the page sent.
      return opcoes.abrirEndereco(fonte);
    },
    consumoAssistente: () => controle.resumo(),
    async modelosAssistente() {
      // When the local server can't be asked, its list counts as empty and the cloud models are
      // still offered.
      const locais = await assistenteLocal.modelos(paraLocal()).catch(() => []);
      return [...locais, ...assistenteNuvem.modelos(configuracao)];
    },
    perguntarAssistente(pedido, entrada) {
      const { requisicaoId, modelo, usarAdvocaciaAberta } = comoRegistro(entrada) ?? {};
      const id = comoTexto(requisicaoId);
      // The identifier goes back to the page with each part of the answer. Empty text, spaces and
      // more than 64 characters are refused before the limiter or a model is touched.
      if (!/^[\w-]{1,64}$/.test(id)) throw new Error('Identificador de pedido inválido');
      if (comoTexto(modelo).startsWith('cloud:')) {
        // Only the boolean `true` takes a place. This happens outside the usage control, so a
        // question refused there has already used its search.
        if (usarAdvocaciaAberta === true) limitarAcervo();
        return controle.executar(() => assistenteNuvem.responder(entrada, paraNuvem));
      }
      // Tags every released part with the identifier, so that the page can tell which question it
      // belongs to.
      const aoLiberar = (parte: string) => opcoes.contarAQuemPediu(pedido, { requisicaoId: id, parte });
      return assistenteLocal.responder(entrada, aoLiberar, paraLocal());
    },

    async statusIntegracoes(): Promise<EstadoIntegracoes> {
      // Read once, so that the provider shown and the credentials reported for it agree.
      const provedorIA = ler(pasta);
      return {
        modoHomologacao: configuracao.modoHomologacao,
        datajudLab: opcoes.datajudHabilitado(),
        iaLab: configuracao.modoHomologacao,
        provedorIA,
        chaveIAConfigurada: Boolean(configuracao.openaiApiKey),
        iaCredenciaisDisponiveis: provedorIA === 'ollama' || assistenteNuvem.ativado(configuracao),
        verificacao: await verificar({ ajustes: ajustes(), pedir }),
        aviso:
          'A IA deste computador precisa do Ollama, com um modelo baixado. A OpenAI precisa de uma chave e cobra por uso.',
      };
    },
    configurarProvedorIA: (_pedido, provedor) => salvar(pasta, provedor),
    configurarChaveIA: (_pedido, chave) => opcoes.guardarChave(chave),
  };
}
