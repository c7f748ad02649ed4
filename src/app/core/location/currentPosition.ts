/** Reads the device's position once, for a map or a form. Errors carry a message for the user. */
import { isInAndroidApp } from '../../../boot/selectedServer';
import { type Coordinates, isValidLatitude, isValidLongitude } from '../../../form/positions/distances';
import { POSITION_ERROR } from './captureRecords';
import { queryPageLocationPermission } from './locationDeps';
import { ensureLocationPermission, readLocationRuntimeState } from './locationState';

export interface CurrentPosition extends Coordinates {
  /** In metres; 0 if the device doesn't report it. */
  accuracy: number;
}

type PositionService = Pick<Geolocation, 'getCurrentPosition'>;

/**
 * Timeout in milliseconds: some browsers never call back if the user ignores the permission prompt, and the form could
 * not be saved.
 */
const CAPTURE_TIMEOUT = 30_000;

export async function captureCurrentPosition(
  service: PositionService | undefined = navigator.geolocation,
): Promise<CurrentPosition> {
  if (!service) throw new Error('Geolocalização não está disponível neste dispositivo ou navegador.');
  if (!(await ensureLocationPermission())) throw new Error(positionErrorText(POSITION_ERROR.denied));

  const { coords } = await new Promise<GeolocationPosition>((resolve, reject) => {
    const fail = (code: number) => reject(new Error(positionErrorText(code)));
    setTimeout(fail, CAPTURE_TIMEOUT, POSITION_ERROR.timedOut);
    service.getCurrentPosition(resolve, ({ code }) => fail(code), {
      enableHighAccuracy: true,
      timeout: 15_000,
      maximumAge: 0,
    });
  });
  const { latitude, longitude, accuracy } = coords;
  if (!isValidLatitude(latitude) || !isValidLongitude(longitude)) {
    throw new Error('O dispositivo retornou coordenadas inválidas. Tente novamente.');
  }
  return { latitude, longitude, accuracy: accuracy >= 0 && Number.isFinite(accuracy) ? accuracy : 0 };
}

export async function captureCoordinates(service?: PositionService): Promise<Coordinates> {
  const { latitude, longitude } = await captureCurrentPosition(service);
  return { latitude, longitude };
}

/** Returns null instead of asking the user for permission. */
export async function currentPositionIfGranted(
  service: PositionService | undefined = navigator.geolocation,
  permission: () => Promise<PermissionState | null> = queryPageLocationPermission,
): Promise<CurrentPosition | null> {
  // the web view may have the permission while the Android app has lost it
  const { isPermitted } = await readLocationRuntimeState();
  if (!service || !isPermitted || (await permission()) !== 'granted') return null;
  return captureCurrentPosition(service);
}

function positionErrorText(code: number): string {
  switch (code) {
    case POSITION_ERROR.denied:
      return isInAndroidApp()
        ? 'Permissão de localização negada. Autorize o acesso nas configurações do aparelho e tente novamente.'
        : 'Permissão de localização negada. Autorize o acesso à localização no navegador e tente novamente.';
    case POSITION_ERROR.unavailable:
      return 'A localização atual não está disponível neste dispositivo.';
    case POSITION_ERROR.timedOut:
      return 'A captura da localização demorou demais. Tente novamente em um local com melhor sinal.';
    default:
      return 'Não foi possível captar a localização atual. Tente novamente.';
  }
}
