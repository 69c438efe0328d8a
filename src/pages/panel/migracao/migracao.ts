import type { AnaliseMigracao, PorCampo } from '../../../shared/store/migracao.js';
import { confirmar } from '../../base/dialogo.js';
import { btn, card, el } from '../../base/elementos.js';
import { ocupar, toast } from '../../base/mensagens.js';
import { mudar } from '../navegacao.js';
import { abasDeFora, colunasDeFora, mapearColunas } from './mapeamento-migracao.js';
import { itensDoPacote, pendenciasDoPacote } from './pacote-migracao.js';
import { processosAptos, resumirArquivo } from './previa-migracao.js';
import { type Digitados, irParaLinha, revisarLinhas } from './revisao-migracao.js';

/** Brings in what another system exported: analysed, mapped, corrected line by line, and imported only then. */
export function renderMigracao(area: HTMLElement): void {
  const previa = el('div');
  const digitados: Digitados = new Map();
  let hash = '';

  async function analisar(): Promise<void> {
    const analise = await vestorin.previsualizarMigracao();
    if ('cancelado' in analise) return;
    // A preview lasts half an hour. The same file, chosen again, finds the corrections where they were typed.
    if (analise.hash !== hash) digitados.clear();
    hash = analise.hash;
    desenhar(analise);
  }

  /** Draws everything that the core found, with what can be done about it. */
  function desenhar(analise: AnaliseMigracao): void {
    const { token, apto, contagem } = analise;
    const deFora = abasDeFora(analise);
    const controles = el('fieldset', undefined, 'analise');
    const reanalisar = (pedido: () => Promise<AnaliseMigracao>, mensagem: string, seguir: () => void) =>
      ocupar(controles, async () => {
        desenhar(await pedido());
        toast(mensagem);
        seguir();
      });

    async function mapear(mapeamento: PorCampo): Promise<void> {
      const pergunta = 'Reanalisar com esse mapeamento? Correções manuais anteriores serão descartadas.';
      if (!(await confirmar(pergunta, 'Reanalisar'))) return;
      const pedido = async () => {
        const nova = await vestorin.mapearMigracao(token, mapeamento);
        digitados.clear();
        return nova;
      };
      await reanalisar(pedido, 'Colunas mapeadas e lote reanalisado.', () => previa.querySelector('summary')?.focus());
    }

    function corrigir(linha: number, campos: PorCampo): Promise<void> {
      const pedido = () => vestorin.revisarMigracao(token, linha, campos);
      const campo = document.activeElement?.getAttribute('name');
      return reanalisar(pedido, 'Linha reanalisada.', () => irParaLinha(previa, linha, campo));
    }

    async function descartar(linha: number): Promise<void> {
      const pergunta = `Descartar explicitamente a linha ${linha}? Ela NÃO será importada.`;
      if (!(await confirmar(pergunta, 'Descartar'))) return;
      const pedido = () => vestorin.revisarMigracao(token, linha, null, true);
      await reanalisar(pedido, 'Linha descartada mediante confirmação.', () => irParaLinha(previa, linha));
    }

    async function importar(): Promise<void> {
      const pergunta =
        `Confirmar importação de ${contagem.importar} processos? Os dados serão copiados após gerar backup; confira os vínculos antes. ${deFora} ${colunasDeFora(analise)}`.trim();
      if (!(await confirmar(pergunta, 'Importar'))) return;
      await ocupar(controles, async () => {
        const { importados } = await vestorin.confirmarMigracao(token);
        // A long import may end when its user is on another page already.
        if (area.isConnected) await mudar('migracao');
        toast(`Importados ${importados} processos com backup. Confira os registros.`);
      });
    }

    controles.append(
      ...resumirArquivo(analise),
      ...(deFora ? [el('p', `${deFora} Para importar uma delas, salve-a em um arquivo próprio.`, 'faixa')] : []),
      ...mapearColunas(analise, mapear),
      ...itensDoPacote(analise),
      ...pendenciasDoPacote(analise),
      ...(contagem.duplicados ? [el('p', DUPLICADOS)] : []),
      ...revisarLinhas(analise, digitados, { corrigir, descartar }),
      ...processosAptos(analise),
    );
    if (!apto) controles.append(el('p', BLOQUEADA, 'faixa'));
    else if (contagem.importar) controles.append(btn('2. Confirmar importação com backup', importar, 'primary'));
    previa.replaceChildren(controles);
  }

  const selecao = el('fieldset', undefined, 'toolbar');
  selecao.append(btn('1. Selecionar arquivo e analisar', () => ocupar(selecao, analisar), 'primary'));
  const assistente = card('Assistente de migração com conferência');
  assistente.append(el('p', ACEITOS), selecao, previa);
  const limitacoes = card('Integridade e limitações');
  limitacoes.append(el('p', CUIDADOS), el('p', LIMITES, 'faixa'));
  area.classList.add('migracao');
  area.append(assistente, limitacoes);
}

const ACEITOS =
  'Arquivos CSV, JSON, XLSX, XML, TXT delimitado ou ZIP com um arquivo de dados. Para preservar vínculos de anexos, documentos, tarefas, finanças e histórico, utilize um ZIP com o manifesto vestorin-migracao.json (formato documentado). XLS binário legado exige conversão para XLSX. Nada é gravado na prévia; linhas inconsistentes ficam bloqueadas até correção ou descarte explícito.';
const CUIDADOS =
  'Leitura segura e revisão manual dos campos principais. Original preservado; confirmação explícita, cópia de segurança, proteção contra números CNJ duplicados, auditoria e recuperação contra travamentos. Arquivos com layout proprietário precisam ser mapeados e testados previamente.';
const LIMITES =
  'Anexos, históricos e dados financeiros só serão importados quando o ZIP trouxer manifesto com referências CNJ e hashes válidos. Arquivos avulsos ficam pendentes e NÃO são vinculados por aproximação. Layouts proprietários não são universalmente reconhecidos; homologue cada exportação antes de usar dados reais.';
const DUPLICADOS =
  'Registros CNJ já presentes são identificados e não são importados novamente. Revise eventuais divergências manualmente.';
const BLOQUEADA = 'A importação permanece bloqueada enquanto existirem pendências não resolvidas.';
