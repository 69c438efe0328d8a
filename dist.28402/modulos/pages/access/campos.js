/**
 * Looks up page elements, throwing on a missing id, and runs form actions with the submit button
 * disabled until they settle, writing a failure's message into the erro element.
 */
function elemento(id) {
  const achado = document.getElementById(id);
  if (!achado) throw new Error(`A página não tem o elemento ${id}`);
  return achado;
}
function mostrarFalha(falha) {
  elemento('erro').textContent = falha instanceof Error ? falha.message : String(falha);
}
async function tentar(acao) {
  const enviar = elemento('enviar');
  elemento('erro').textContent = '';
  enviar.disabled = true;
  try {
    await acao();
  } catch (falha) {
    mostrarFalha(falha);
  } finally {
    enviar.disabled = false;
  }
}

export { elemento, mostrarFalha, tentar };
