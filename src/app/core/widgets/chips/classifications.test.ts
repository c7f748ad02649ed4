import { describe, expect, it } from 'vitest';
import {
  contrastTextColor,
  fittingChipCount,
  normalizeClassifications,
  validHexColor,
} from './classifications';

describe('classifications', () => {
  it('drops nameless ones and identifies the others', () => {
    const classificacoes = [
      { id: 7, nome: ' Sul ', cor: '#fff000' },
      { nome: 'Ouro' },
      { id: 8, nome: ' ' },
      null,
    ];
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
    expect([188, 187, 167, 20].map(fitting)).toEqual([3, 2, 1, 1]);
  });
});
