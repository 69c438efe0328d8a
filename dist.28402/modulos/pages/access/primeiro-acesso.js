/*
 * Saves the owner's e-mail, then opens the sign-in page with the criar parameter that entrada.js
 * reads.
 */
import { elemento, tentar } from './campos.js';

elemento('form').addEventListener('submit', (evento) => {
  evento.preventDefault();
  tentar(async () => {
    await vestorin.definirEmailProprietario(elemento('email').value);
    location.replace('index.html?criar=1');
  });
});
