/*
 * Answers requests for the list of models and for a new text drawn from one of them. criarMinuta
 * takes the form from the page, court and number from the lawsuit and the contacts from the
 * office's settings, then hands the same values to the renderer and to the checks, so that text
 * and reminders agree.
 */
import type { pedidosDeModelos } from '../../shared/documents/modelos.js';
import type { Atendentes } from '../../shared/pedidos.js';
import type { ConfiguracaoEscritorio } from '../../shared/store/escritorio.js';
import { comoRegistro, comoTexto } from '../../shared/texto.js';
import { listar, renderizar } from './biblioteca-pecas.js';
import { modelos } from './catalogo.js';
import { faltasDe, pendenciasDe } from './pendencias.js';

interface Opcoes {
  escritorio: { configuracao(): ConfiguracaoEscritorio };
}

export const atendentesDeModelos = ({ escritorio }: Opcoes): Atendentes<typeof pedidosDeModelos> => ({
  listarModelos: listar,
  criarMinuta(_pedido, tipo, processo, formulario) {
    const valores = comoRegistro(formulario);
    if (!valores) throw new Error('Preencha o formulário do modelo');
    const modelo = modelos.find(({ id }) => id === tipo);
    if (!modelo) throw new Error('Este modelo não existe mais');
    // Without a lawsuit both are undefined here and go through comoTexto below.
    const { juizo, numero } = comoRegistro(processo) ?? {};
    const { enderecoPerfil, email } = escritorio.configuracao();
    const origem = {
      processo: { juizo: comoTexto(juizo), numero: comoTexto(numero) },
      enderecoProfissional: enderecoPerfil,
      emailProfissional: email,
    };
    // incompleta looks at the missing fields alone, while pendencias carries sentences for the
    // page.
    return {
      titulo: modelo.nome,
      texto: renderizar(modelo.id, valores, new Date(), origem),
      pendencias: pendenciasDe(modelo, valores, origem),
      incompleta: faltasDe(modelo, valores, origem).length > 0,
    };
  },
});
