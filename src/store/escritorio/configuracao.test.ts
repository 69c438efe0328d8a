/*
 * Checks how the office's settings are read and saved when the file is missing, damaged or holds
 * odd values, and how the owner is matched to a collaborator. The tests write the settings file
 * directly to set up a state, then go through `obterConfiguracao` and `salvarConfiguracao`.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { novaPasta } from '../../../testing/pasta-de-testes.js';
import { gravarJson } from '../../disk/json.js';
import { salvar } from '../cadastros/cadastros.js';
import { obterConfiguracao, salvarConfiguracao } from './configuracao.js';

// One is cut-off JSON, the other valid JSON of the wrong kind: a list where an object belongs.
test.each(['{"nome":"Sou', '[]'])(
  'damaged settings count as the defaults, and make room for new ones: %s',
  (danificado) => {
    const pasta = novaPasta();
    writeFileSync(join(pasta, 'escritorio-config.json'), danificado);
    expect(obterConfiguracao(pasta)).toMatchObject({ nome: 'Meu escritório', danificada: true });
    expect(salvarConfiguracao(pasta, { email: 'a@b.br' })).toMatchObject({ nome: 'Meu escritório', email: 'a@b.br' });
    expect(obterConfiguracao(pasta)).toMatchObject({ email: 'a@b.br' });
    expect(obterConfiguracao(pasta)).not.toHaveProperty('danificada');
    // Saving over a damaged file keeps the old one under another name, its text unchanged.
    const [guardado] = readdirSync(pasta).filter((nome) => nome.includes('danificado'));
    expect(readFileSync(join(pasta, guardado!), 'utf8')).toBe(danificado);
  },
);

test('settings keep what is not sent and nothing that is no setting', () => {
  const pasta = novaPasta();
  const arquivo = join(pasta, 'escritorio-config.json');
  expect(obterConfiguracao(pasta).nome).toBe('Meu escritório');
  // `cor` is no setting, and the number and the object aren't text: reading turns those two into
  // empty strings.
  gravarJson(arquivo, { nome: 'Souza Advogados', oab: 'SP 1', cor: 'azul', nomePerfil: 7, email: { a: 1 } });
  expect(obterConfiguracao(pasta)).toMatchObject({ nome: 'Souza Advogados', oab: 'SP 1', nomePerfil: '', email: '' });

  salvarConfiguracao(pasta, { email: ' contato@souza.adv.br ', telefone: null });
  // The exact match shows that `cor` is gone from the file, while `nome` and `oab` stay though
  // they weren't sent. The address is trimmed, and null empties the telephone.
  expect(JSON.parse(readFileSync(arquivo, 'utf8'))).toEqual({
    nome: 'Souza Advogados',
    email: 'contato@souza.adv.br',
    telefone: '',
    observacoes: '',
    nomePerfil: '',
    oab: 'SP 1',
    telefonePerfil: '',
    enderecoPerfil: '',
    colaboradorId: '',
  });
  expect(() => salvarConfiguracao(pasta, { nome: ' ' })).toThrow('Informe o nome do escritório');
  expect(() => salvarConfiguracao(pasta, { nome: 'x'.repeat(1001) })).toThrow('O nome passa de 1.000 caracteres.');
});

test('the owner stays who he is among the collaborators, by whatever name', () => {
  const pasta = novaPasta();
  const dono = () => obterConfiguracao(pasta).colaboradorId;
  gravarJson(join(pasta, 'escritorio-config.json'), { nome: 'Prado', nomePerfil: 'Helena Prado' });
  expect(dono()).toBe('');
  // The name in the settings has no "Dra.", so the match has to look past the title.
  const helena = salvar(pasta, 'colaboradores', { nome: 'Dra. Helena Prado' });
  expect(dono()).toBe(helena.id);
  salvar(pasta, 'colaboradores', { nome: 'Helena Prado' });
  expect(dono()).toBe(helena.id);
  // By name alone the second Helena Prado would now be the owner. The answer stays the same only
  // because the link, once found, is kept by id.
  salvar(pasta, 'colaboradores', { ...helena, nome: 'Helena Lima' });
  expect(dono()).toBe(helena.id);

  // Her new name in the settings too; then the name of somebody who isn't on the list.
  expect(salvarConfiguracao(pasta, { nomePerfil: 'Helena Lima' }).colaboradorId).toBe(helena.id);
  // A new profile name that matches nobody clears the link instead of leaving the old one.
  expect(salvarConfiguracao(pasta, { nomePerfil: 'Caio' }).colaboradorId).toBe('');
});
