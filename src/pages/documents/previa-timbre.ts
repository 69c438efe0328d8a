/*
 * Builds a detached sheet element from the values it is handed and keeps no state, so a change of
 * name, colour or logo shows only after another call.
 */
import { corHex, tipoDeImagem } from '../../shared/documents/identidade.js';
import { el } from '../base/elementos.js';

interface DadosDaPrevia {
  nome: string;
  cor: string;
  contato: string;
  rodape: string;
  logo: string | null;
}

const EXEMPLO = 'Assim sai no papel.';

/** A small sheet of paper under the letterhead that is being chosen. */
export function previaDoTimbre({ nome, cor, contato, rodape, logo }: DadosDaPrevia): HTMLElement {
  const folha = el('div', undefined, 'previa-timbre');
  folha.style.setProperty('--cor', corHex(cor));

  const cabecalho = el('header');
  // A logo that tipoDeImagem doesn't recognise is left out just as null is, and the header then
  // holds only name and contact.
  if (logo && tipoDeImagem(logo)) {
    const imagem = el('img');
    imagem.src = logo;
    imagem.alt = 'Prévia do logo';
    cabecalho.append(imagem);
  }
  const quem = el('p');
  quem.append(el('b', nome), contato);
  cabecalho.append(quem);

  const pe = el('footer');
  const deQuem = el('span');
  // An empty rodape yields an empty string here, so no lone separator follows the name.
  deQuem.append(el('b', nome), rodape && ` · ${rodape}`);
  pe.append(deQuem, el('span', new Date().toLocaleDateString('pt-BR')));

  folha.append(cabecalho, el('strong', 'PETIÇÃO INICIAL'), el('p', EXEMPLO), pe);
  return folha;
}
