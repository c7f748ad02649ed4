/*
 * Splits a selection into what still fits and what doesn't, keeping its order, and words a message
 * if something is left out.
 */
import { fileCountPhrase, filesAddedPhrase } from '../../../media/draftFiles';

interface Selection<Item> {
  selected: readonly Item[];
  /** 0 for no limit. */
  maximum: number;
  persistedCount: number;
  pendingCount: number;
}

/** Accepts as many of the selected photos as the question still allows; `message` says how many are left out. */
export function limitEvidenceSelection<Item>({
  selected,
  maximum,
  persistedCount,
  pendingCount,
}: Selection<Item>) {
  const hasLimit = maximum > 0;
  // Null stands for no limit. The floor of 0 matters when a question already holds more than its
  // maximum: 2 minus 3 would give -1, and `slice(0, -1)` would accept all but the last photo.
  const remainingCapacity = hasLimit ? Math.max(maximum - persistedCount - pendingCount, 0) : null;
  // `??` rather than `||`, as a capacity of 0 must accept nothing.
  const accepted = selected.slice(0, remainingCapacity ?? selected.length);
  const ignored = selected.slice(accepted.length);
  const message =
    ignored.length > 0 ? selectionLimitText(accepted.length, ignored.length, maximum, remainingCapacity) : '';
  return { accepted, ignored, remainingCapacity, message };
}

/**
 * Called only if something is ignored, which requires a limit, so `room` isn't null here.
 */
function selectionLimitText(accepted: number, ignored: number, maximum: number, room: number | null): string {
  const left = `${fileCountPhrase(ignored)} ${ignored === 1 ? 'não foi adicionado' : 'não foram adicionados'}`;
  const limit = `${maximum} ${maximum === 1 ? 'evidência' : 'evidências'}`;
  return [
    `Você selecionou ${fileCountPhrase(accepted + ignored)}.`,
    `${filesAddedPhrase(accepted)} e ${left}.`,
    room === 0 ? `O limite de ${limit} já foi atingido.` : `O limite desta pergunta é de ${limit}.`,
  ].join(' ');
}
