import crypto from 'node:crypto';
import { syncBuiltinESMExports } from 'node:module';

// A key takes long to derive from a password, on purpose. The same password, salt and cost give the same key, so that
// tests, which ask for it again and again, need to derive it only once.
const { scrypt, scryptSync } = crypto;
const chaves = new Map<string, Buffer>();

type Entrada = Parameters<typeof scryptSync>;
const nomeDe = ([senha, sal, ...custo]: Entrada): string =>
  JSON.stringify([Buffer.from(senha as string).toString('hex'), Buffer.from(sal as string).toString('hex'), custo]);

crypto.scryptSync = (...entrada: Entrada) => {
  const nome = nomeDe(entrada);
  const chave = chaves.get(nome) ?? scryptSync(...entrada);
  chaves.set(nome, chave);
  return Buffer.from(chave);
};

type Pronto = Parameters<typeof scrypt>[4];
crypto.scrypt = ((...argumentos: [...Required<Entrada>, Pronto]) => {
  const pronto = argumentos.pop() as Pronto;
  const entrada = argumentos as unknown as Required<Entrada>;
  const nome = nomeDe(entrada);
  const lembrada = chaves.get(nome);
  if (lembrada) return void setImmediate(pronto, null, Buffer.from(lembrada));
  scrypt(...entrada, (falha, chave) => {
    if (!falha) chaves.set(nome, Buffer.from(chave));
    pronto(falha, chave);
  });
}) as typeof scrypt;
syncBuiltinESMExports();
