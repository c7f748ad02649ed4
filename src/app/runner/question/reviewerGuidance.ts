/** Selects the reviewer's remarks that the worker has to deal with now. */
import type { ReviewObservation } from '../../../form/records/reviewRecords';

/** Returns the remarks of one review cycle, by default of the newest. */
export function latestRoundObservations<Observation extends Pick<ReviewObservation, 'rodada'>>(
  observations: readonly Observation[],
  cycle = Math.max(...observations.map(({ rodada }) => rodada)),
): Observation[] {
  return observations.filter(({ rodada }) => rodada === cycle);
}
