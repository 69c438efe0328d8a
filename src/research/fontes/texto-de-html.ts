import { Parser } from 'htmlparser2';

const SEM_TEXTO = ['style', 'script', 'title'];

/** What markup says to a reader, its elements set apart by spaces. Texts that hold none stay as they are. */
export function textoDeHtml(marcacao: string): string {
  let texto = '';
  let calado = 0;
  const leitor = new Parser({
    onopentagname(nome) {
      texto += ' ';
      if (SEM_TEXTO.includes(nome)) calado++;
    },
    onclosetag(nome) {
      texto += ' ';
      if (SEM_TEXTO.includes(nome)) calado--;
    },
    ontext(trecho) {
      if (!calado) texto += trecho;
    },
  });
  leitor.end(marcacao);
  return texto;
}
