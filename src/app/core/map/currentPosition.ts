/** Where the device is, asked once for a map or a form. Fails with the sentence that people read. */
import { isInAndroidApp } from '../../../boot/selectedServer';
import { type Coordinates, isValidLatitude, isValidLongitude } from '../../../form/positions/distances';
import { TovalinOffline } from '../../../native/tovalinOffline';

export interface CurrentPosition extends Coordinates {
  /** In metres. */
  accuracy: number;
}

/**
 * Only the one method used here, so that a test can pass a small substitute for the browser's
 * service.
 */
type PositionService = Pick<Geolocation, 'getCurrentPosition'>;

/**
 * Rejects with an `Error` whose message can be shown as it is, whichever step fails. Omitting
 * `service` uses the browser's.
 */
export async function captureCurrentPosition(
  service: PositionService | undefined = navigator.geolocation,
): Promise<CurrentPosition> {
  if (!service) throw new Error('Geolocalização não está disponível neste dispositivo ou navegador.');
  // Runs before the page's own request; a refusal ends here with the same text as the browser's
  // code 1.
  if (isInAndroidApp() && !(await ensureNativePermission())) throw new Error(failureText(DENIED));

  const { coords } = await new Promise<GeolocationPosition>((resolve, reject) => {
    // With `maximumAge` 0 the browser may not answer with a cached position. If none arrives
    // within 15 seconds, it reports code 3, which becomes the `TIMED_OUT` text.
    service.getCurrentPosition(resolve, ({ code }) => reject(new Error(failureText(code))), {
      enableHighAccuracy: true,
      timeout: 15_000,
      maximumAge: 0,
    });
  });
  const { latitude, longitude, accuracy } = coords;
  if (!isValidLatitude(latitude) || !isValidLongitude(longitude)) {
    throw new Error('O dispositivo retornou coordenadas inválidas. Tente novamente.');
  }
  return { latitude, longitude, accuracy };
}

/** The app needs Android's permission before its pages can have one. */
async function ensureNativePermission(): Promise<boolean> {
  try {
    const { status } = await TovalinOffline.getLocationPermissionStatus();
    // Asks the user only if the permission isn't granted yet.
    return status === 'granted' || (await TovalinOffline.requestLocationPermission()).status === 'granted';
  } catch (failure) {
    // A failed call to the plugin counts as a refusal, so the caller gets the text for `DENIED`
    // and the cause appears only in the console.
    console.warn('A permissão de localização não pôde ser consultada.', failure);
    return false;
  }
}

// the browsers' codes for why there is no position
const DENIED = 1;
const UNAVAILABLE = 2;
const TIMED_OUT = 3;

function failureText(code: number): string {
  switch (code) {
    case DENIED:
      return isInAndroidApp()
        ? 'Permissão de localização negada. Autorize o acesso nas configurações do aparelho e tente novamente.'
        : 'Permissão de localização negada. Autorize o acesso à localização no navegador e tente novamente.';
    case UNAVAILABLE:
      return 'A localização atual não está disponível neste dispositivo.';
    case TIMED_OUT:
      return 'A captura da localização demorou demais. Tente novamente em um local com melhor sinal.';
    // Keeps the message readable for a code other than these three.
    default:
      return 'Não foi possível captar a localização atual. Tente novamente.';
  }
}
