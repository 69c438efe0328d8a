// Runs before everything else, on whatever Node.js there is: nothing may stand here that an old one can't read.
const { engines } = require('../package.json');

const [necessario] = /[\d.]+/.exec(engines.node);
const daqui = process.versions.node;
const [maior, menor] = daqui.split('.').map(Number);
const [maiorNecessario, menorNecessario] = necessario.split('.').map(Number);

if (maior < maiorNecessario || (maior === maiorNecessario && menor < menorNecessario)) {
  console.error(
    'O Vestorin precisa do Node.js ' +
      necessario +
      ' ou mais novo, e este computador tem o ' +
      daqui +
      '. ' +
      'Instale a versão mais nova do Node.js 24, que está em https://nodejs.org, e rode este comando outra vez.',
  );
  process.exit(1);
}

// There, these versions delete nothing in a folder with an accent in its name, and say nothing: papers would come back.
if (process.platform === 'win32' && (maior === 23 || (maior === 24 && menor < 14))) {
  console.error(
    'No Windows, o Node.js ' +
      daqui +
      ' não apaga arquivos em pastas com acento no nome. ' +
      'Instale a versão mais nova do Node.js 24, que está em https://nodejs.org, e rode este comando outra vez.',
  );
  process.exit(1);
}
