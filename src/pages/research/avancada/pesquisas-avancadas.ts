import { card } from '../../base/elementos.js';
import { faixa } from '../textos.js';
import { type AbrirNovidade, cartaoDeAcompanhamentos } from './avancada-acompanhamento.js';
import { cartaoDaConsulta } from './avancada-consulta.js';
import { cartaoDoDiagnostico } from './avancada-diagnostico.js';
import { cartoesDoDjen } from './avancada-djen.js';

/** The technical side of research, for who wants to see each source by itself. */
export function renderPesquisasAvancadas(area: HTMLElement, abrirNovidade: AbrirNovidade): void {
  const limites = card('Cobertura, confidencialidade e limitações');
  limites.append(
    faixa(
      'A consulta automática recorrente, alertas confiáveis, descoberta segura de processos por cliente e integração comercial às demais bases permanecem dependentes de fontes autorizadas e infraestrutura de servidor. Nenhuma consulta é garantia de cobertura integral. A pesquisa por CPF/CNPJ não é universal.',
    ),
  );
  area.append(
    cartaoDaConsulta(),
    cartaoDeAcompanhamentos(abrirNovidade),
    cartaoDoDiagnostico(),
    ...cartoesDoDjen(),
    limites,
  );
}
