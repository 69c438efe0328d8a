import { mensagemDe } from '../../../shared/texto.js';
import { card, el } from '../../base/elementos.js';
import { addTD, tab } from '../../base/tabela.js';
import { faixa } from '../textos.js';

function recolhido(titulo: string, linhas: readonly string[]): HTMLElement {
  const secao = el('details', undefined, 'recolhivel');
  const lista = el('ul', undefined, 'linhas');
  lista.append(...linhas.map((linha) => el('li', linha)));
  secao.append(el('summary', titulo), lista);
  return secao;
}

/** What the links to the courts can do, as they are programmed. */
export function cartaoDoDiagnostico(): HTMLElement {
  const cartao = card('Consultas específicas por tribunal — diagnóstico atualizado');
  const corpo = el('div', undefined, 'area');
  cartao.append(
    el(
      'p',
      'Esta tabela reflete o que está PROGRAMADO no Vestorin. Não indica que o tribunal respondeu em tempo real. Recursos autenticados dependem de credenciamento válido; dados públicos, intimações e autos completos são serviços diferentes.',
    ),
    corpo,
    faixa(
      'CNJ/DataJud: o modo de laboratório não autoriza exploração comercial (Portaria 374/2026). Verifique sempre documentos e prazos na fonte judicial oficial.',
    ),
  );

  async function preencher(): Promise<void> {
    const { linhas, fontesDocumentadas, aviso } = await vestorin.diagnosticoIntegracoes();
    corpo.append(
      tab(['Sistema / recurso', 'Situação', 'Dependência principal'], linhas, (linha, recurso) => {
        addTD(linha, el('b', recurso.nome));
        addTD(linha, recurso.situacao);
        addTD(linha, recurso.dependencia);
      }),
      recolhido(
        'O que cada integração já faz e o que falta',
        linhas.map(({ nome, detalhe }) => `${nome}: ${detalhe}`),
      ),
      recolhido(
        'Fontes oficiais documentadas e pendências de integração',
        fontesDocumentadas.map(
          ({ nome, situacao, url }) => `${nome}: ${situacao}. Consulte a documentação oficial: ${url}`,
        ),
      ),
      el('p', aviso, 'dica'),
    );
  }
  preencher().catch((erro) => {
    corpo.textContent = `Não foi possível consultar o diagnóstico local das integrações: ${mensagemDe(erro)}`;
  });
  return cartao;
}
