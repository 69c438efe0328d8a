export {};
document.getElementById('conteudo')!.textContent = '';
