/*
 * Checks the order of the executions and the text of their dates.
 */
import { expect, test } from 'vitest';
import { executionDateText, sortExecutionsNewestFirst, type TargetExecution } from './targetExecutions';

/**
 * Fills in an id and the dates, so that a test names just the fields it is about.
 */
const execution = (change: Partial<TargetExecution>) =>
  ({ id: 'e', created_at: '2026-01-01T10:00:00Z', finalizado_em: null, ...change }) as TargetExecution;

test('sorts executions by number, the highest first, after those without a number', () => {
  // The two huge numbers are strings, as both would become 9007199254740992 as JavaScript numbers.
  // The "OFFLINE" rows tie by number, so their times decide: February comes before January.
  const rows = [
    execution({ id: 'small', numero_execucao: 9 }),
    execution({ id: 'early', numero_execucao: 'OFFLINE' }),
    execution({ id: 'huge', numero_execucao: '9007199254740993' }),
    execution({ id: 'late', numero_execucao: 'OFFLINE', finalizado_em: '2026-02-01T10:00:00Z' }),
    execution({ id: 'large', numero_execucao: '9007199254740992' }),
  ];
  expect(sortExecutionsNewestFirst(rows).map(({ id }) => id)).toEqual([
    'late',
    'early',
    'huge',
    'large',
    'small',
  ]);
});

test('shows a planned date without a time, but the date of creation with its time', () => {
  expect(executionDateText(execution({ data_programada_data: '2026-03-05' }))).toBe('05/03/2026');
  // times are shown in the device's time zone
  const created_at = new Date(2026, 0, 1, 10).toISOString();
  // The comma is optional, as locale data differ in it.
  expect(executionDateText(execution({ created_at }))).toMatch(/^01\/01\/2026,? 10:00$/);
});
