/*
 * Checks how table cells show values of each format, including empty, unreadable and zero ones.
 */
import { expect, test, vi } from 'vitest';

// west of Greenwich, where a date parsed as midnight in UTC would become the day before
vi.hoisted(() => {
  // Set in `vi.hoisted`, which runs before the imports: `cells.ts` creates its formatters while
  // loading.
  process.env.TZ = 'America/Sao_Paulo';
});

import { type CellFormat, formatCellValue } from './cells';

// 02:15 in UTC is 23:15 of the day before in São Paulo, hence 02/05.
test.each<[unknown, CellFormat | undefined, string]>([
  ['2024-05-03', 'date', '03/05/2024'],
  ['2024-05-03', 'datetime', '03/05/2024'],
  ['2024-05-03T02:15:00Z', 'date', '02/05/2024'],
  ['2024-05-03T02:15:00Z', 'datetime', '02/05/2024, 23:15'],
  ['a combinar', 'date', 'a combinar'],
  [1234567.891239, 'number', '1.234.567,8912'],
  ['1234.5', 'number', '1.234,5'],
  [0, 'number', '0'],
  [' ', 'number', '—'],
  ['12 m', 'number', '12 m'],
  [0, 'boolean', 'Inativo'],
  [true, 'boolean', 'Ativo'],
  [false, undefined, 'false'],
  [null, 'boolean', '—'],
  ['', 'date', '—'],
])('shows the value %j in a table cell of the type "%s" as %j', (value, format, text) => {
  expect(formatCellValue(value, format)).toBe(text);
});
