/** Messages for the worker when a required position is missing. */
import {
  classifyGeolocationCapture,
  type GeolocationFailureKind,
  type GeolocationStage,
} from '../../../../form/positions/geolocation';
import type { GeolocationCapture } from '../../../../form/records/executionRecords';
import type { GeolocationErrorCode } from '../captureRecords';
import type { GeolocationRequirementReason } from './requirement';

/** `firstLook` is the check before the worker was asked for any permission, `later` any check after it. */
export type LocationCheckStage = 'firstLook' | 'later';

type Cause = GeolocationFailureKind | GeolocationErrorCode;

/** Messages in which {verb} is replaced by "start" or "finish". */
type CauseTexts = Record<LocationCheckStage, string>;

/** Texts of the dialog for causes that the worker can fix. */
interface DialogTexts {
  title: string;
  settings: string;
  /** Text of the dialog, unless its caller passes a more specific message. */
  inApp: string;
  inBrowser: string;
  /** Shown if the cause remains after the worker returned to the page, or pressed "check again". */
  afterReturn: string;
  afterCheck: string;
}

const sameTextForAllChecks = (text: string): CauseTexts => ({ firstLook: text, later: text });

const SWITCH_ON_TEXT =
  'Este registro exige localização para {verb}. Ative a localização (GPS) nas configurações do aparelho e volte para continuar. Não é necessário estar conectado à internet.';

const CAUSE_TEXTS = {
  LOCATION_DISABLED: {
    ...sameTextForAllChecks(
      'A localização do dispositivo está desativada. Ative o GPS nas configurações do aparelho para {verb}.',
    ),
    title: 'Localização do dispositivo desativada',
    settings: 'Abrir configurações de localização',
    inApp: SWITCH_ON_TEXT,
    inBrowser: SWITCH_ON_TEXT,
    afterReturn: 'A localização do dispositivo ainda está desativada.',
    afterCheck: 'A localização do dispositivo continua desativada.',
  },
  PERMISSION_DENIED: {
    ...sameTextForAllChecks('Permissão de localização negada. Autorize o acesso à localização para {verb}.'),
    title: 'Permissão de localização necessária',
    settings: 'Configurações do app',
    inApp:
      'Este registro exige localização para {verb}. Autorize o acesso à localização nas configurações do aplicativo e volte para continuar.',
    inBrowser:
      'Este registro exige localização para {verb}. Libere a permissão de localização no navegador e tente novamente.',
    afterReturn: 'A permissão de localização ainda não foi concedida.',
    afterCheck: 'A permissão de localização continua negada.',
  },
  LOCATION_STATE_UNVERIFIABLE: {
    firstLook:
      'Não foi possível verificar se a localização do dispositivo está ativada. Confirme o GPS nas configurações para {verb}.',
    later:
      'Não foi possível verificar o estado da localização do dispositivo. Confirme que o GPS está ativado para {verb}.',
  },
  INSECURE_CONTEXT: sameTextForAllChecks('A geolocalização exige conexão segura (HTTPS) neste navegador.'),
  UNSUPPORTED: sameTextForAllChecks(
    'Geolocalização não suportada neste ambiente. Utilize um dispositivo ou navegador compatível para {verb}.',
  ),
  HISTORICAL_START_MISSING: sameTextForAllChecks(
    'A localização obrigatória de início não foi registrada no momento real de início. Suas respostas e mídias permanecem preservadas; não é permitido registrar coordenadas tardias como início.',
  ),
} satisfies Partial<Record<Cause, CauseTexts>> & Record<GeolocationRequirementReason, DialogTexts>;

const DEFAULT_TEXTS = sameTextForAllChecks('Não foi possível validar a localização obrigatória para {verb}.');

const insertStartOrFinishVerb = (text: string, phase: GeolocationStage) =>
  text.replace('{verb}', phase === 'START' ? 'iniciar' : 'finalizar');

export function missingPositionText(
  capture: GeolocationCapture,
  phase: GeolocationStage,
  checkStage: LocationCheckStage,
): string {
  const texts: Partial<Record<Cause, CauseTexts>> = CAUSE_TEXTS;
  // some error codes have a more specific message than their kind of failure
  const byCode = texts[capture.codigo_erro as GeolocationErrorCode];
  const { [checkStage]: text } = byCode ?? texts[classifyGeolocationCapture(capture)] ?? DEFAULT_TEXTS;
  return insertStartOrFinishVerb(text, phase);
}

export function locationDialogTexts(
  reason: GeolocationRequirementReason,
  phase: GeolocationStage,
  isInApp: boolean,
) {
  const { inApp, inBrowser, ...texts } = CAUSE_TEXTS[reason];
  return { ...texts, message: insertStartOrFinishVerb(isInApp ? inApp : inBrowser, phase) };
}
