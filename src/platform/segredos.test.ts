/*
 * Runs the protection in child processes, because a key still held in memory would hide whether
 * the system's store had kept it. A shell session with its own bus, home and key ring calls the
 * same program twice and hands the hex text of the first run to the second. The last test points
 * the program at a bus that isn't there.
 */
import { execFileSync, spawnSync } from 'node:child_process';
import { expect, test } from 'vitest';
import { novaPasta } from '../../testing/pasta-de-testes.js';

/** A process that protects its first argument, or opens what an earlier one protected. */
const PROGRAMA = `
  import { criarProtecao } from '${new URL('./segredos.js', import.meta.url)}';
  const protecao = criarProtecao();
  const [, acao, valor] = process.argv;
  const tentar = (operacao) => { try { return operacao(); } catch { return 'recusado'; } };
  if (acao === 'cifrar') {
    const cifrado = tentar(() => protecao.cifrar(valor).toString('hex'));
    console.log([protecao.disponivel(), protecao.armazenamento(), cifrado].join(' '));
  } else {
    const bytes = Buffer.from(valor, 'hex');
    const alterado = Buffer.from(bytes.map((byte, posicao) => byte ^ (posicao === bytes.length - 1 ? 1 : 0)));
    console.log([protecao.decifrar(bytes), tentar(() => protecao.decifrar(alterado))].join('|'));
  }
`;

const ARGUMENTOS = ['--import', 'tsx', '--input-type=module', '-e', PROGRAMA];

/**
 * `"$@"` is the whole node command, and `##* ` cuts the answer down to what follows its last
 * space, the hex text. With `set -e` a failed first run ends the session.
 */
const SESSAO = `
  printf 'senha do cofre' | gnome-keyring-daemon --unlock --components=secrets > /dev/null
  set -e
  resposta=$("$@" cifrar 'Petição nº 7')
  echo "$resposta"
  "$@" decifrar "\${resposta##* }"
`;

const falta = ['dbus-run-session', 'gnome-keyring-daemon'].find(
  (programa) => spawnSync(programa, ['--version'], { stdio: 'ignore' }).error,
);

test('the system key store protects a text from one process to the next', ({ skip }) => {
  // On a CI machine a missing program makes the test fail instead of being skipped.
  if (falta && !process.env.CI) {
    console.warn(`Not tested here: ${falta} is not installed.`);
    skip();
  }
  const casa = novaPasta();
  const env = { ...process.env, HOME: casa, XDG_DATA_HOME: casa, XDG_RUNTIME_DIR: casa };
  const saida = execFileSync('dbus-run-session', ['--', 'sh', '-c', SESSAO, 'sh', process.execPath, ...ARGUMENTOS], {
    env,
    encoding: 'utf8',
    stdio: 'pipe',
  });
  // Vector and seal take 28 bytes and the text 15 in UTF-8, which makes 86 hex digits. `recusado`
  // answers the copy whose last bit was flipped.
  expect(saida).toMatch(/^true secret-service [0-9a-f]{80,}\nPetição nº 7\|recusado\n$/);
});

// Other systems always have their key store, and this would write into it.
test.runIf(process.platform === 'linux')('without a key store nothing fails but the protection itself', () => {
  const env = { ...process.env, DBUS_SESSION_BUS_ADDRESS: 'unix:path=/nenhum' };
  const saida = execFileSync(process.execPath, [...ARGUMENTOS, 'cifrar', 'texto'], { env, encoding: 'utf8' });
  // Two spaces, because the undefined name of the store is joined as an empty text.
  expect(saida).toBe('false  recusado\n');
});
