/*
 * Checks the colour choice and the width estimate through their results alone, with no chip
 * rendered.
 */
import { getContrastRatio } from '@mui/material/styles';
import { describe, expect, it } from 'vitest';
import {
  contrastTextColor,
  countFittingChips,
  getReadableChipColors,
  validHexColor,
} from './classifications';

describe('classification chips', () => {
  it('chooses dark or white text, whichever is easier to read on the chip’s colour', () => {
    // 'azul' is no hex colour, so it is judged as the default blue and gets white text.
    expect(['#FFFF00', '#1976D2', 'azul'].map(contrastTextColor)).toEqual(['#111827', '#FFFFFF', '#FFFFFF']);
    expect(validHexColor('#12345')).toBe('#1976D2');
  });

  it.each(['#1976D2', '#FFFF00', '#EF6C00', '#808080', '#111111'])(
    'gives a chip of the colour %s enough contrast to be read in the sun',
    (color) => {
      const filled = getReadableChipColors(color, true);
      expect(getContrastRatio(filled.background, filled.text)).toBeGreaterThanOrEqual(7);
      expect(getContrastRatio('#FFFFFF', getReadableChipColors(color, false).text)).toBeGreaterThanOrEqual(7);
    },
  );

  it('shows as many chips as fit into the width, but at least one', () => {
    // their chips are 60 pixels wide
    const names = ['Ouro', 'Luxo', 'Novo'];
    const fitting = (width: number) => countFittingChips(names, width, false);
    // The chips end at 60, 124 and 188. Below 188 the counter needs 44 more pixels, gap included:
    // two chips need 168, so 167 leaves one.
    expect([188, 187, 167, 20].map(fitting)).toEqual([3, 2, 1, 1]);
  });
});
