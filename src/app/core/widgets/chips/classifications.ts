/** Colours and widths of classification chips. */
import { darken, getContrastRatio, lighten } from '@mui/material/styles';
import { MIN_CONTRAST } from '../../theme';

const DEFAULT_COLOR = '#1976D2';

export const validHexColor = (color: string): string =>
  /^#[0-9a-f]{6}$/i.test(color) ? color : DEFAULT_COLOR;

/** Returns dark or white text, whichever has more contrast on this colour. */
export function contrastTextColor(color: string): string {
  const onGround = (text: string) => getContrastRatio(text, validHexColor(color));
  return onGround('#111827') > onGround('#FFFFFF') ? '#111827' : '#FFFFFF';
}

/** Returns the colour, made darker or lighter until its contrast to the other one is high enough. */
function adjustColorForContrast(color: string, other: string, adjust: typeof darken): string {
  let shade = color;
  for (let step = 1; getContrastRatio(shade, other) < MIN_CONTRAST; step += 1)
    shade = adjust(color, step / 20);
  return shade;
}

/** Returns colours for a chip that is readable in the sun, whatever colour the Portal has chosen. */
export function getReadableChipColors(
  color: string,
  isFilled: boolean,
): { background: string; text: string } {
  const chosen = validHexColor(color);
  if (!isFilled)
    return { background: 'transparent', text: adjustColorForContrast(chosen, '#F4F6F8', darken) };
  const text = contrastTextColor(chosen);
  return { background: adjustColorForContrast(chosen, text, text === '#FFFFFF' ? darken : lighten), text };
}

/** Estimates the chip's width in pixels, as measuring would need a second render. */
export function classificationChipWidth(name: string, compact: boolean): number {
  const width = compact ? name.length * 6.5 + 20 : name.length * 8 + 28;
  return Math.min(130, Math.max(40, Math.round(width)));
}

export const CHIP_GAP = 4;

/** Counts the first chips that fit beside the "+N" for the others. */
export function countFittingChips(names: string[], available: number, compact: boolean): number {
  const counterWidth = compact ? 32 : 40;
  const ends: number[] = [];
  let end = -CHIP_GAP;
  for (const name of names) {
    end += CHIP_GAP + classificationChipWidth(name, compact);
    ends.push(end);
  }
  if (end <= available) return names.length;
  return Math.max(1, ends.filter((chipEnd) => chipEnd + CHIP_GAP + counterWidth <= available).length);
}
