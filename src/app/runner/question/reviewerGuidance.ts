/** What reviewers have asked for, in the cycle of review that the worker answers now. */
import type { ReviewObservation } from '../../../form/records/reviewRecords';

/** Of the newest cycle when none is given. */
export function latestRoundObservations<Observation extends Pick<ReviewObservation, 'rodada'>>(
  observations: readonly Observation[],
  cycle = Math.max(...observations.map(({ rodada }) => rodada)),
): Observation[] {
  return observations.filter(({ rodada }) => rodada === cycle);
}
