/** Why a position could not be captured; empty when that is unknown. */
export function geolocationFailureReason(
  status: string | null | undefined,
  errorCode: string | null | undefined,
): string {
  // Position 0 is the status and position 1 the error code, matching the order within signs.
  // Trimming and upper-casing let "gps_disabled" match 'GPS_DISABLED'.
  const told = [status, errorCode].map((text) => text?.trim().toUpperCase());
  // Rows are tried in order, each against both values. For 'INDISPONIVEL' with
  // 'PERMISSION_DENIED', the permission row matches by its code before the row for 'INDISPONIVEL'
  // is reached, so the reason is "permissão negada". Missing or blank values match nothing.
  return (
    REASONS.find(({ signs }) => told.some((sign, place) => sign && signs[place]?.includes(sign)))?.text ?? ''
  );
}

/** Reasons by status and error code. The first match applies. */
const REASONS: { signs: [statuses: string[], codes: string[]]; text: string }[] = [
  {
    signs: [[], ['LOCATION_STATE_UNVERIFIABLE', 'INSECURE_CONTEXT']],
    text: 'não foi possível verificar a localização do dispositivo',
  },
  {
    signs: [[], ['LOCATION_DISABLED', 'GPS_DISABLED', 'LOCATION_SERVICES_DISABLED']],
    text: 'localização desativada no dispositivo',
  },
  { signs: [[], ['START_WINDOW_INTERRUPTED']], text: 'captura inicial interrompida' },
  {
    signs: [['PERMISSAO_NEGADA'], ['PERMISSION_DENIED', 'PERMISSION_NOT_GRANTED']],
    text: 'permissão negada',
  },
  { signs: [['TIMEOUT'], ['TIMEOUT']], text: 'tempo esgotado' },
  { signs: [['INDISPONIVEL'], ['POSITION_UNAVAILABLE', 'CAPTURA_INDISPONIVEL']], text: 'GPS indisponível' },
  { signs: [['NAO_SUPORTADO'], ['GEOLOCATION_NOT_SUPPORTED']], text: 'recurso não suportado' },
];
