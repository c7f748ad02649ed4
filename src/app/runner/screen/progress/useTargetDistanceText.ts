/*
 * Finds the best known position of the work, measures how far it is from the target and puts the
 * result behind the Portal's word for the target. If `formatDistance` gives an empty result, that
 * is returned without the word.
 */
import { distanceToTarget, formatDistance } from '../../../../form/positions/distances';
import type { GeolocationCapture } from '../../../../form/records/executionRecords';
import { useRunnerContext, useRunnerState } from '../runnerContext';

/** How far from the target the execution was started or finished, such as "Loja a 120 m". */
export function useTargetDistanceText(): string | null {
  const { words } = useRunnerContext();
  const execution = useRunnerState((state) => state.execution);
  const { start, finish } = useRunnerState((state) => state.positions);
  const { latitude_inicio, longitude_inicio, latitude_fim, longitude_fim } = execution;
  // The first position found wins: finish before start within each source, and both from the state
  // before those of the execution.
  const capture =
    finish ??
    start ??
    buildGeolocationCapture(latitude_fim, longitude_fim) ??
    buildGeolocationCapture(latitude_inicio, longitude_inicio);
  const distance = formatDistance(distanceToTarget(capture, execution));
  return distance && `${words.Target} a ${distance}`;
}

function buildGeolocationCapture(
  latitude: number | null,
  longitude: number | null,
): GeolocationCapture | null {
  // Half a pair can't be measured, so one absent coordinate discards the other.
  if (latitude == null || longitude == null) return null;
  return {
    latitude,
    longitude,
    precisao_metros: null,
    capturado_em: null,
    status_localizacao: 'CAPTURADA',
    codigo_erro: null,
  };
}
