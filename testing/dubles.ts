import { chmodSync, existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { novaPasta } from './pasta-de-testes.js';

/** For tests: a PATH of their own with programs that record how they were called and do what the test says. */
export function criarDubles() {
  const pasta = novaPasta();
  const registro = (nome: string) => join(pasta, `${nome}.chamadas`);
  return {
    pasta,
    instalar(nome: string, acao = ':') {
      const anotar = `{ printf '%s\\037' "$@"; printf '\\036'; } >> "$0.chamadas"\n/usr/bin/env > "$0.ambiente"`;
      writeFileSync(join(pasta, nome), `#!/bin/sh\n${anotar}\n${acao}\n`);
      chmodSync(join(pasta, nome), 0o755);
    },
    /** The arguments of each call. */
    chamadas(nome: string): string[][] {
      if (!existsSync(registro(nome))) return [];
      const chamadas = readFileSync(registro(nome), 'utf8').split('\x1e').slice(0, -1);
      return chamadas.map((chamada) => chamada.split('\x1f').slice(0, -1));
    },
    ambiente: (nome: string) => readFileSync(join(pasta, `${nome}.ambiente`), 'utf8'),
  };
}
