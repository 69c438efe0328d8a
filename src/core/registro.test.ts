import { expect, test } from 'vitest';
import { type Atendentes, CANAIS, type Metodo } from './canais.js';
import { criarRegistro } from './registro.js';

const atendentes = Object.fromEntries(Object.keys(CANAIS).map((metodo) => [metodo, () => metodo]));

test('local data answer only to the signed-in owner outside server mode', async () => {
  const [ambiente, sessao]: [NodeJS.ProcessEnv, { ativa: boolean }] = [{}, { ativa: false }];
  const atender = criarRegistro(atendentes as unknown as Atendentes<Metodo>, { ambiente, sessao });
  const pedir = (metodo: string) => atender({ janela: undefined }, metodo, []);

  await expect(pedir('listarClientes')).rejects.toThrow('Faça login para acessar os dados locais');
  await expect(pedir('statusLocal')).resolves.toBe('statusLocal');
  sessao.ativa = true;
  await expect(pedir('listarClientes')).resolves.toBe('listarClientes');
  ambiente.VESTORIN_CENTRAL_URL = 'https://escritorio.example';
  await expect(pedir('listarClientes')).rejects.toThrow('Módulos jurídicos locais ainda não migrados');
  await expect(pedir('statusLocal')).resolves.toBe('statusLocal');
  // Plain objects inherit `constructor`, so a lookup through the prototype chain would find a
  // function here. The door looks at own properties and refuses the name.
  await expect(pedir('constructor')).rejects.toThrow('Operação desconhecida.');
});
