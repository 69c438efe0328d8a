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

const dataDaVista = ({ ultimoMovimento, ultimaPublicacao, atualizadoEm }: ProcessoDoBanco): string =>
  maiorTexto(ultimoMovimento?.data ?? '', ultimaPublicacao) || atualizadoEm;

export function filtrar(vistas: readonly ProcessoDoBanco[], filtro: FiltroDoBanco): readonly ProcessoDoBanco[] {
  const { q = '', apenasNovidades = false, monitorados = true, daCasa = false, numeros, limite } = filtro;
  const pedidos = numeros && new Set(numeros);
  const termo = semAcentos(q);
  return vistas
    .filter((vista) => vista.monitorado || !monitorados || (daCasa && vista.carteira))
    .filter((vista) => !pedidos || pedidos.has(vista.numero))
    .filter((vista) => vista.novidades > 0 || !apenasNovidades)
    .filter((vista) => !termo || textoDeBusca(vista).includes(termo))
    .sort((a, b) => b.novidades - a.novidades || ordemDeTexto(dataDaVista(b), dataDaVista(a)))
    .slice(0, limite);
}
