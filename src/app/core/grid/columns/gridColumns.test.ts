/*
 * Checks how a stored choice of columns and their stored widths are read back, and how a column is
 * moved. The tests of stored values share `rules`, where two old keys lead to `responsaveis`, so
 * they also cover duplicates that arise from renaming.
 */
import { describe, expect, it } from 'vitest';
import { moveColumnKey, parseStoredColumns, parseStoredWidths } from './gridColumns';

const rules = {
  known: ['codigo', 'nome', 'responsaveis', 'cidade'],
  pinned: ['codigo', 'nome'],
  renamed: { principal: 'responsaveis', apoio: 'responsaveis' },
};

describe('stored columns', () => {
  it.each([
    [
      ['principal', 'apoio', 'cidade'],
      ['codigo', 'nome', 'responsaveis', 'cidade'],
    ],
    [
      ['cidade', 'nome', 'cidade', 7],
      ['codigo', 'nome', 'cidade'],
    ],
    [['outra'], null],
    [[], null],
    ['codigo', null],
  ])('restores the stored columns %j as %j: known ones only, pinned ones first', (stored, columns) => {
    expect(parseStoredColumns(stored, rules)).toEqual(columns);
  });

  it('restores stored column widths, except invalid ones and those of unknown columns', () => {
    // 59 is just below the minimum of 60, and '80' is a string. `principal` yields to the width
    // already stored under its new key.
    const stored = { codigo: 59, nome: 60, cidade: '80', outra: 90, responsaveis: 200, principal: 300 };
    expect(parseStoredWidths(stored, rules)).toEqual({ nome: 60, responsaveis: 200 });
    // Without a width under the new key, the first old key wins.
    expect(parseStoredWidths({ principal: 300, apoio: 400 }, rules)).toEqual({ responsaveis: 300 });
    expect(parseStoredWidths([100], rules)).toBeNull();
  });
});

it('moves a column to the place of another one, to the right or to the left', () => {
  // The target index 2 is taken before 'a' is removed, so 'a' lands behind 'c'.
  expect(moveColumnKey(['a', 'b', 'c'], 'a', 'c')).toEqual(['b', 'c', 'a']);
  expect(moveColumnKey(['a', 'b', 'c'], 'c', 'a')).toEqual(['c', 'a', 'b']);
  expect(moveColumnKey(['a', 'b'], 'x', 'a')).toEqual(['a', 'b']);
});
