import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';

// Flushing takes most of the time of tests that write, and theirs need not outlast a power cut. Whether everything is
// flushed that has to be is for `queda.ts` to tell, which notes the calls.
fs.fsyncSync = () => {};
syncBuiltinESMExports();
