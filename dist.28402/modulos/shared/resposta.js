/**
 * Passes a response body on piece by piece, throwing `recusa` before it yields the piece that
 * takes the total over `limite`. `prazo` aborts the pipe, and a response without a body yields
 * nothing.
 */
async function* corpoAte(resposta, prazo, limite, recusa) {
  const partes = resposta.body?.pipeThrough(new TransformStream(), { signal: prazo });
  let tamanho = 0;
  for await (const parte of partes ?? []) {
    tamanho += parte.length;
    if (tamanho > limite) throw new Error(recusa);
    yield parte;
  }
}

export { corpoAte };
