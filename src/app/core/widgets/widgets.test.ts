/*
 * Checks the pure helpers behind the widgets with plain values, without rendering anything:
 * cleaning up classifications, choosing colours, counting chips, and working out the rows of a
 * page.
 */
import { describe, expect, it } from 'vitest';
import {
  contrastTextColor,
  fittingChipCount,
  normalizeClassifications,
  validHexColor,
} from './classifications';
import { pageWindow } from './pagination';

describe('classifications', () => {
  it('drops nameless ones and identifies the others', () => {
    const classificacoes = [
      { id: 7, nome: ' Sul ', cor: '#fff000' },
      { nome: 'Ouro' },
      { id: 8, nome: ' ' },
      null,
    ];
    // The numeric id 7 becomes text and ' Sul ' is trimmed. 'Ouro' has no id, so its name serves
    // as one, and its missing colour becomes an empty text. The blank name and the null entry
    // disappear.
    expect(normalizeClassifications({ classificacoes })).toEqual([
      { id: '7', nome: 'Sul', cor: '#fff000' },
      { id: 'Ouro', nome: 'Ouro', cor: '' },
    ]);
    expect(normalizeClassifications({})).toEqual([]);
  });

  it('writes in letters that can be read on the colour', () => {
    expect(['#FFFF00', '#1976D2', 'azul'].map(contrastTextColor)).toEqual(['#111827', '#FFFFFF', '#FFFFFF']);
    expect(validHexColor('#12345')).toBe('#1976D2');
  });

  it('shows the chips that fit beside the counter, and always one', () => {
    // 60 pixels each
    const names = ['Ouro', 'Luxo', 'Novo'];
    const fitting = (width: number) => fittingChipCount(names, width, false);
    // One pixel less than 188 already costs the third chip. At 20 not even one chip of 60 fits,
    // but the result stays 1.
    expect([188, 187, 167, 20].map(fitting)).toEqual([3, 2, 1, 1]);
  });
});

// Pages count from 0, but `from` and `to` count rows from 1. Page 9 doesn't exist for 30 rows of
// 25 each, so the last page, 1, is expected with rows 26 to 30. Without rows there is still one
// page.
it.each([
  [0, 25, 0, { pages: 1, page: 0, from: 0, to: 0 }],
  [2, 50, 101, { pages: 3, page: 2, from: 101, to: 101 }],
  [9, 25, 30, { pages: 2, page: 1, from: 26, to: 30 }],
])('page %i of %i rows each, of %i', (page, rowsPerPage, total, expected) => {
  expect(pageWindow(page, rowsPerPage, total)).toEqual(expected);
});
