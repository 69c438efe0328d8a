/** A chosen picture as the text in which it travels and is kept. */
export const lerImagem = (arquivo: File): Promise<string> =>
  new Promise((cumprir, recusar) => {
    const leitor = new FileReader();
    leitor.addEventListener('load', () => cumprir(String(leitor.result)));
    leitor.addEventListener('error', () => recusar(new Error('Não foi possível ler a imagem.')));
    leitor.readAsDataURL(arquivo);
  });
