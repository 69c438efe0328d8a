import { diaDoCarimbo } from '../../../shared/datas.js';
import type { ApontamentoHoras } from '../../../shared/store/escritorio.js';
import { mensagemDe } from '../../../shared/texto.js';
import { el, vazio } from '../../base/elementos.js';
import { fmtDate, money, plural } from '../../base/formatos.js';
import { vestorinTimerCore } from './cronometro.js';

const { formato } = vestorinTimerCore;

const MOSTRADOS = 80;

const segundosDe = ({ segundos, minutos }: ApontamentoHoras): number => segundos || minutos * 60;

function descrever(apontamento: ApontamentoHoras): string {
  const { criadoEm, segundos, minutos, categoria, descricao, faturavel } = apontamento;
  return [
    fmtDate(diaDoCarimbo(criadoEm)),
    segundos ? formato(segundos) : `${minutos} min`,
    categoria || 'Atividade',
    descricao,
    ...(faturavel === false ? ['não faturável'] : []),
  ].join(' · ');
}

/** The hours of a lawsuit: what they come to, and the latest of them. */
export async function listarApontamentos(
  processoId: string,
  resumo: HTMLElement,
  historico: HTMLElement,
): Promise<void> {
  try {
    const apontamentos = (await vestorin.listarTempos()).filter((tempo) => tempo.processoId === processoId);
    const total = apontamentos.reduce((soma, apontamento) => soma + segundosDe(apontamento), 0);
    const valor = apontamentos
      .filter(({ faturavel }) => faturavel !== false)
      .reduce((soma, apontamento) => soma + (segundosDe(apontamento) * apontamento.valorHora) / 3600, 0);
    resumo.textContent = `Total: ${formato(total)} · ${plural(apontamentos.length, 'apontamento', 'apontamentos')} · Valor interno estimado: ${money(valor)}`;
    const lista = el('ul', undefined, 'linhas');
    lista.append(
      ...apontamentos
        .slice(-MOSTRADOS)
        .reverse()
        .map((apontamento) => el('li', descrever(apontamento))),
    );
    historico.replaceChildren(apontamentos.length ? lista : vazio('Ainda não há horas registradas neste processo.'));
  } catch (erro) {
    historico.textContent = `Falha ao listar: ${mensagemDe(erro)}`;
  }
}
