import { criarCampo, rotular } from '../../base/campos.js';
import { btn, card, el, selectOptions, vazio } from '../../base/elementos.js';
import { plural } from '../../base/formatos.js';
import { ocupar, toast } from '../../base/mensagens.js';
import { navegar } from '../../panel/navegacao.js';
import { numeroDoProcesso } from '../monitorados/alertas.js';
import { opcoesDeProcessos, registro, registros } from './central-opcoes.js';

/** News that somebody heard and types in. */
export function cartaoDeEntradaManual(aoMudar: () => Promise<unknown>): HTMLElement {
  const cartao = card('Adicionar novidade informada manualmente');
  const processo = selectOptions(el('select'), [['', 'Selecione o processo'], ...opcoesDeProcessos()]);
  const campos = [
    criarCampo({ chave: 'titulo', rotulo: 'Título da informação', limite: 180 }, ''),
    criarCampo({ chave: 'data', rotulo: 'Data informada (opcional)', tipo: 'date' }, ''),
    criarCampo({ chave: 'orgao', rotulo: 'Órgão (opcional)', limite: 160 }, ''),
    criarCampo({ chave: 'detalhes', rotulo: 'Detalhes (opcional)', tipo: 'paragrafo', limite: 900 }, ''),
  ];
  const formulario = el('form', undefined, 'campos');
  const enviar = el('button', 'Salvar informação para revisão', 'btn');
  const rodape = el('footer');
  rodape.append(enviar);
  formulario.append(rotular('Processo', 'processo', processo, 6), ...campos.map(({ caixa }) => caixa), rodape);
  formulario.addEventListener('submit', (evento) => {
    evento.preventDefault();
    ocupar(enviar, async () => {
      const novidade = Object.fromEntries(campos.map(({ controle }) => [controle.name, controle.value]));
      if (!processo.value || !novidade.titulo?.trim()) throw new Error('Selecione processo e informe o título.');
      const { importados } = await vestorin.registrarMovimentacaoManual({
        processoId: processo.value,
        eventos: [{ ...novidade, titulo: novidade.titulo }],
      });
      toast(importados ? 'Movimentação registrada para revisão.' : 'Informação já registrada (sem duplicação).');
      await aoMudar();
    });
  });
  cartao.append(
    el(
      'p',
      'Use somente informações verificadas e autorizadas. A entrada manual não é uma comunicação confirmada automaticamente por um tribunal.',
      'dica',
    ),
    formulario,
  );
  return cartao;
}

/** News of the gazette that a follow-up found at its last check. */
export async function cartaoDeImportacao(aoMudar: () => Promise<unknown>): Promise<HTMLElement> {
  const cartao = card(
    'Importar novidades da verificação pontual do DJEN',
    btn('Abrir Pesquisas públicas', () => navegar('pesquisas')),
  );
  const comNovidades = (await vestorin.listarAcompanhamentos()).filter(({ novidades }) => novidades.length);
  const itens = comNovidades.map(({ id, tipo, valor, novidades }) => {
    const importar = btn('Importar novidades vinculadas', () =>
      ocupar(importar, async () => {
        const { importados, duplicados, semVinculo, ambiguos } = await vestorin.importarNovidadesDJEN(id);
        toast(
          `Importadas: ${importados}; repetidas: ${duplicados}; sem processo vinculado: ${semVinculo}; ambíguas: ${ambiguos}.`,
        );
        await aoMudar();
      }),
    );
    const disponiveis = plural(novidades.length, 'novidade disponível', 'novidades disponíveis');
    return registro(tipo === 'oab' ? `OAB ${valor}` : numeroDoProcesso(valor), [disponiveis], [importar]);
  });
  cartao.append(
    el(
      'p',
      'Primeiro, vá a Pesquisas públicas, cadastre CNJ/OAB e clique em Verificar agora. Somente novidades posteriores à referência inicial podem ser importadas. A importação associa registros exclusivamente quando há correspondência inequívoca de CNJ com processo já cadastrado.',
      'dica',
    ),
    itens.length ? registros(itens) : vazio('Sem novas comunicações da última verificação manual do DJEN.'),
  );
  return cartao;
}
