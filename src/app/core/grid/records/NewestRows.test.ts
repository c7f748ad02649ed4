/*
 * Checks that a saved row takes the place of the stale one, for both shapes of a cached list.
 */
import { QueryClient } from '@tanstack/react-query';
import { expect, it } from 'vitest';
import { NewestRows } from './NewestRows';

it.each([
  ['whole', (row: object) => [row]],
  ['paged', (row: object) => ({ rows: [row], total: 1 })],
])('opens a row of a %s list as it was last saved, until the list is read again', (_, listOf) => {
  // Rows are looked up by identity, so the cache must hold the very objects passed in, not merged
  // copies.
  const queries = new QueryClient({ defaultOptions: { queries: { structuralSharing: false } } });
  const newest = new NewestRows<{ id: string; nome: string }>(queries);
  const read = (nome: string) => {
    const row = { id: '1', nome };
    queries.setQueryData(['lista'], listOf(row));
    return row;
  };
  const first = read('Quiosque');
  newest.keep(first, { id: '1', nome: 'Banca' });
  const opened = newest.of(first);
  expect(opened.nome).toBe('Banca');

  // `keep` isn't given this row, and must find it in the cache by its id.
  const readMeanwhile = read('Banca');
  newest.keep(opened, { id: '1', nome: 'Loja' });
  expect(newest.of(readMeanwhile).nome).toBe('Loja');
  expect(newest.of(read('Feira')).nome).toBe('Feira');
});
