/*
 * Shows one item on a sheet of its own, read afresh from the server, and offers its form to those
 * who may change it. The same desenhar serves the first display, the form's aoSalvar and
 * acompanhar; it also updates the shared ficha before having the title redrawn.
 */
import { type ItemModular, MODULOS } from '../../../shared/server/itens-modulares.js';
import { btn, card, el, listaDeDados, selo } from '../../base/elementos.js';
import { tentar } from '../../base/mensagens.js';
import { acompanhar } from '../atividades.js';
import { lerAutoria } from '../autoria.js';
import { abrirFicha, intitularDeNovo } from '../navegacao.js';
import { autorizacao, gestor } from '../sessao.js';
import { camposDe, type ModuloNaTela, moduloNaTela, situacaoDe, tituloDe } from './campos-dos-itens.js';
import { formModulo } from './formulario-do-item.js';

export function podeEditar(tipo: ModuloNaTela): boolean {
  // Kinds that hold only copies are refused before permissions are looked at, so managers can't
  // edit them either.
  if (moduloNaTela(tipo).soCopias) return false;
  const classe = MODULOS[tipo];
  return classe === 'gestor' ? gestor() : autorizacao(`${classe}.editar`);
}

/** All that is known of an item, and the way to change it; answers when its user has come back. */
export function abrirDetalhes(tipo: ModuloNaTela, item: ItemModular): Promise<void> {
  const ficha = { nome: tituloDe(item), subtitulo: moduloNaTela(tipo).lista, voltar: 'Voltar' };
  return abrirFicha(ficha, (area, saida) => {
    let desenhado: string;
    async function desenhar(): Promise<void> {
      const lido = vestorin.operacionalDetalharModulo(tipo, item.id);
      const [{ registro }, autoria] = await Promise.all([lido, lerAutoria()]);
      const { descricao, criadoEm, criadoPor, atualizadoEm, atualizadoPor } = registro;
      // An unchanged atualizadoEm leaves the sheet as it is; on the first run desenhado is still
      // undefined, so it draws.
      if (atualizadoEm === desenhado) return;
      desenhado = atualizadoEm;
      const campos = [['Descrição', descricao] as const, ...camposDe(tipo, registro)].filter(([, valor]) => valor);
      // A value of 60 characters stays in the table; 61, or a line break, moves it below under its
      // own heading.
      const longo = ([, valor]: readonly [string, string]) => valor.length > 60 || valor.includes('\n');
      const editar = btn('Editar', () => tentar(() => formModulo(tipo, { id: item.id, aoSalvar: desenhar })), '');
      // A copied item gets no edit button, even where its kind may be edited.
      const quadro = card('Detalhes', ...(podeEditar(tipo) && !registro.origem ? [editar] : []));
      quadro.append(
        listaDeDados([
          ['Situação', selo(situacaoDe(tipo, registro))],
          ...campos.filter((campo) => !longo(campo)),
          ['Cadastro', autoria(criadoEm, criadoPor)],
          ['Última alteração', autoria(atualizadoEm, atualizadoPor)],
        ]),
      );
      for (const [rotulo, texto] of campos.filter(longo))
        quadro.append(el('h3', rotulo), el('p', texto, 'texto-livre'));
      area.replaceChildren(quadro);
      ficha.nome = tituloDe(registro);
      intitularDeNovo();
    }
    acompanhar(saida, [tipo], desenhar);
    return desenhar();
  });
}
