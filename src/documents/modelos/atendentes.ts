import type { pedidosDeModelos } from '../../shared/documents/modelos.js';
import type { Atendentes } from '../../shared/pedidos.js';
import { comoRegistro } from '../../shared/texto.js';
import { listar, renderizar } from './biblioteca-pecas.js';
import { modelos } from './catalogo.js';

export const atendentesDeModelos = (): Atendentes<typeof pedidosDeModelos> => ({
  listarModelos: listar,
  criarMinuta(_pedido, tipo, _processo, formulario) {
    const valores = comoRegistro(formulario);
    if (!valores) throw new Error('Preencha o formulário guiado antes de preparar esta peça');
    const modelo = modelos.find(({ id }) => id === tipo);
    if (!modelo) throw new Error('Modelo de documento não encontrado');
    return { titulo: modelo.nome, texto: renderizar(modelo.id, valores) };
  },
});
