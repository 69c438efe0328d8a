/*
 * After a failed test, calls `retratar` with the file's and the test's name.
 */
import { basename } from 'node:path';
import { afterEach } from 'vitest';
import { retratar } from './aplicativo.js';

afterEach(async ({ task }) => {
  if (task.result?.state === 'fail') await retratar(`${basename(task.file.name, '.test.ts')} ${task.name}`);
});
