import type { GeolocationStage } from '../../../../form/positions/geolocation';
import type { GeolocationRequirementReason } from './requirement';

export const REASON_TEXTS = {
  LOCATION_DISABLED: {
    title: 'Localização do dispositivo desativada',
    settings: 'Abrir configurações de localização',
    afterReturn: 'A localização do dispositivo ainda está desativada.',
    afterCheck: 'A localização do dispositivo continua desativada.',
  },
  PERMISSION_DENIED: {
    title: 'Permissão de localização necessária',
    settings: 'Configurações do app',
    afterReturn: 'A permissão de localização ainda não foi concedida.',
    afterCheck: 'A permissão de localização continua negada.',
  },
} satisfies Record<GeolocationRequirementReason, object>;

export function requirementMessage(
  phase: GeolocationStage,
  reason: GeolocationRequirementReason,
  isInApp: boolean,
): string {
  const demand = `Este registro exige localização para ${phase === 'START' ? 'iniciar' : 'finalizar'}.`;
  if (reason === 'LOCATION_DISABLED') {
    return `${demand} Ative a localização (GPS) nas configurações do aparelho e volte para continuar. Não é necessário estar conectado à internet.`;
  }
  return isInApp
    ? `${demand} Autorize o acesso à localização nas configurações do aplicativo e volte para continuar.`
    : `${demand} Libere a permissão de localização no navegador e tente novamente.`;
}
