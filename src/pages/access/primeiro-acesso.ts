import { mostrarErrosNosCampos } from '../base/erros-de-campo.js';
import { elemento, propor, tentar } from './campos.js';

const email = elemento<HTMLInputElement>('email');

mostrarErrosNosCampos(elemento<HTMLFormElement>('form'));
elemento('form').addEventListener('submit', (evento) => {
  evento.preventDefault();
  tentar(async () => {
    await vestorin.definirEmailProprietario(email.value);
    location.replace('index.html?criar=1');
  });
});

// Whoever comes back to mend the address finds the one that he typed.
vestorin
  .statusLocal()
  .then((local) => propor(email, local.email))
  .catch(() => undefined);
