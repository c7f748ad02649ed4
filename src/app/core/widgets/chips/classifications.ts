/** How a target's classifications read and how much room their chips take. */
import type { TargetClassification } from '../../../../client/records/target';

const DEFAULT_COLOR = '#1976D2';

/** The named classifications of a record, whatever else its list holds. */
export function normalizeClassifications(record: { classificacoes?: unknown }): TargetClassification[] {
  if (!Array.isArray(record.classificacoes)) return [];
  return record.classificacoes
    .map((item: Partial<Record<keyof TargetClassification, unknown>> | null) => ({
      id: String(item?.id ?? item?.nome ?? ''),
      nome: String(item?.nome ?? '').trim(),
      cor: String(item?.cor ?? ''),
    }))
    .filter((item) => item.nome !== '');
}

export function validHexColor(value: unknown): string {
  return typeof value === 'string' && /^#[0-9a-f]{6}$/i.test(value) ? value : DEFAULT_COLOR;
}

/** Dark or white letters, whichever can be read on the colour. */
export function contrastTextColor(color: string): string {
  const rgb = Number.parseInt(validHexColor(color).slice(1), 16);
  const [red, green, blue] = [rgb >> 16, (rgb >> 8) & 255, rgb & 255];
  return (299 * red + 587 * green + 114 * blue) / 1000 > 150 ? '#111827' : '#FFFFFF';
}

/** The chip's width in pixels, estimated so that a row of chips need not be drawn twice. */
export function classificationChipWidth(name: string, compact: boolean): number {
  const width = compact ? name.length * 6.5 + 20 : name.length * 8 + 28;
  return Math.min(130, Math.max(40, Math.round(width)));
}

export const CHIP_GAP = 4;

/** How many leading chips fit beside the "+N" that stands for the others. */
export function fittingChipCount(names: string[], available: number, compact: boolean): number {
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
