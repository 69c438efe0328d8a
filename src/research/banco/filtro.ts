/*
 * Picks and orders the lawsuits that a list asks for: each condition left out of the request lets
 * all pass, except that followed lawsuits alone are the default, and the order puts unseen news
 * first.
 */
import { publicadoAntes } from '../../shared/consultation/conferencia.js';
import type { FiltroDoBanco, ProcessoDoBanco } from '../../shared/research/banco-processos.js';
import { maiorTexto } from '../../shared/research/novidades.js';
import { ordemDeTexto, semAcentos } from '../../shared/texto.js';

const textoDeBusca = (vista: ProcessoDoBanco): string =>
  semAcentos(
    JSON.stringify([
      vista.numeroFormatado,
      vista.tribunal,
      vista.classe,
      vista.partes,
      vista.clientes.map(({ nome }) => nome),
      vista.resumoBusca,
    ]),
  );

/**
 * The later of the last movement and the last publication, or empty when neither is known.
 */
const dataDaVista = ({ ultimoMovimento, ultimaPublicacao }: ProcessoDoBanco): string =>
  maiorTexto(ultimoMovimento?.data ?? '', ultimaPublicacao);

export function filtrar(vistas: readonly ProcessoDoBanco[], filtro: FiltroDoBanco): readonly ProcessoDoBanco[] {
  const { q = '', apenasNovidades = false, monitorados = true, daCasa = false } = filtro;
  const { numeros, publicadosAntes = false, limite } = filtro;
  // An empty list of numbers still makes a set, so it lets nothing through; only a missing one
  // lifts the condition.
  const pedidos = numeros && new Set(numeros);
  const termo = semAcentos(q);
  // Of many that were just entered nothing is known: they take no place in a list that is cut.
  const quando = (vista: ProcessoDoBanco) => dataDaVista(vista) || (limite ? '' : vista.atualizadoEm);
  // The filters hand on a new array, so sorting leaves the caller's list as it was. Two unseen
  // movements from March go before none from May; equal counts go by date, newest first. Without a
  // limit the slice keeps all.
  return vistas
    .filter((vista) => vista.monitorado || !monitorados || (daCasa && vista.carteira))
    .filter((vista) => !pedidos || pedidos.has(vista.numero))
    .filter((vista) => vista.novidades > 0 || !apenasNovidades)
    .filter((vista) => !publicadosAntes || publicadoAntes(vista.publicadoSemAviso, vista.seguidoEm))
    .filter((vista) => !termo || textoDeBusca(vista).includes(termo))
    .sort((a, b) => b.novidades - a.novidades || ordemDeTexto(quando(b), quando(a)))
    .slice(0, limite);
}
