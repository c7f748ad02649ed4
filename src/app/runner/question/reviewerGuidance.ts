/** What reviewers have asked for, in the cycle of review that the worker answers now. */
import type { ReviewObservation } from './cardProps';

export const cycleOf = ({ rodada }: Pick<ReviewObservation, 'rodada'>) => rodada || 1;

/** Of the newest cycle when none is given. */
export function latestRoundObservations<Observation extends Pick<ReviewObservation, 'rodada'>>(
  observations: readonly Observation[],
  currentCycle?: number | null,
): Observation[] {
  const shown = currentCycle || Math.max(...observations.map(cycleOf));
  return observations.filter((observation) => cycleOf(observation) === shown);
}
