/*
 * Checks that only the routine's own address, with or without a query, survives as a return path.
 * A longer path, a longer name, another host or null gives the default fallback.
 */
import { expect, test } from 'vitest';
import { routineReturnPath } from './routineReturnPath';

test.each([
  ['/minha-rotina?tab=revisoes&sort=ALVO', '/minha-rotina?tab=revisoes&sort=ALVO'],
  ['/minha-rotina', '/minha-rotina'],
  ['/minha-rotina/antiga', '/execucoes'],
  ['/minha-rotinas', '/execucoes'],
  ['/alvos', '/execucoes'],
  ['https://example.org/minha-rotina', '/execucoes'],
  ['//example.org/minha-rotina', '/execucoes'],
  [null, '/execucoes'],
])('leaving the form of an execution with the return address %s opens %s', (target, path) => {
  expect(routineReturnPath(target)).toBe(path);
});
