/*
 * Builds the text with the distance between the target and a recorded position of the work.
 * Positions in the runner's state go before the coordinates of the execution record, which are
 * first brought into the same shape.
 */
import { distanceToTarget, formatDistance } from '../../../../form/positions/distances';
import type { GeolocationCapture } from '../../../../form/records/executionRecords';
import { useRunner, useRunnerState } from '../runnerContext';

/** "Loja a 120 m": how far from the target the work was begun or finished. */
export function useDistanceText(): string | null {
  const { words } = useRunner();
  const execution = useRunnerState((state) => state.execution);
  const { start, finish } = useRunnerState((state) => state.positions);
  const { latitude_inicio, longitude_inicio, latitude_fim, longitude_fim } = execution;
  // Even a `start` from the state goes before a finish stored in the execution.
  const capture =
    finish ?? start ?? captureOf(latitude_fim, longitude_fim) ?? captureOf(latitude_inicio, longitude_inicio);
  const distance = formatDistance(distanceToTarget(capture, execution));
  return distance && `${words.Target} a ${distance}`;
}

function captureOf(latitude: number | null, longitude: number | null): GeolocationCapture | null {
  // Compares with null, as 0 is a valid coordinate.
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
