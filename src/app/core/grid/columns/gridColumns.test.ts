import { describe, expect, it } from 'vitest';
import { moveColumnKey, parseStoredColumns, parseStoredWidths } from './gridColumns';

const rules = {
  known: ['codigo', 'nome', 'responsaveis', 'cidade'],
  pinned: ['codigo', 'nome'],
  renamed: { principal: 'responsaveis', apoio: 'responsaveis' },
};

describe('a stored arrangement', () => {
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
  ])('%j: %j', (stored, columns) => {
    expect(parseStoredColumns(stored, rules)).toEqual(columns);
  });

  it('keeps usable widths, a column’s own before that of one it took the place of', () => {
    const stored = { codigo: 59, nome: 60, cidade: '80', outra: 90, responsaveis: 200, principal: 300 };
    expect(parseStoredWidths(stored, rules)).toEqual({ nome: 60, responsaveis: 200 });
    expect(parseStoredWidths({ principal: 300, apoio: 400 }, rules)).toEqual({ responsaveis: 300 });
    expect(parseStoredWidths([100], rules)).toBeNull();
  });
});

it('moves a column to where another one stands, in both directions', () => {
  expect(moveColumnKey(['a', 'b', 'c'], 'a', 'c')).toEqual(['b', 'c', 'a']);
  expect(moveColumnKey(['a', 'b', 'c'], 'c', 'a')).toEqual(['c', 'a', 'b']);
  expect(moveColumnKey(['a', 'b'], 'x', 'a')).toEqual(['a', 'b']);
});
