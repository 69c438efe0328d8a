// Opens connections and says nothing on them, in a process of its own: each takes a file of both ends.
import { once } from 'node:events';
import { connect } from 'node:net';

const [porta, quantas] = process.argv.slice(2).map(Number);
for (let aberta = 0; aberta < quantas; aberta += 100) {
  await Promise.all(Array.from({ length: 100 }, () => once(connect(porta, '127.0.0.1'), 'connect')));
}
process.send('abertas');
