/** Why a row of the worker's list can't be opened on this phone right now. */
import type { RoutineRow } from '../../../../form/records/executionRecords';
import { phrase } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';

export interface OfflineReadiness {
  state: 'READY' | 'PREPARATION_PENDING' | 'ONLINE_REQUIRED' | 'CONFLICT';
  message: string;
}

export const needsConnection = ({ execution }: PortalWords): OfflineReadiness => ({
  state: 'ONLINE_REQUIRED',
  message: `${phrase('Esta', execution)} precisa de conexão para continuar neste aparelho.`,
});
export const notPrepared = ({ execution }: PortalWords): OfflineReadiness => ({
  state: 'PREPARATION_PENDING',
  message: `${phrase('Esta', execution)} ainda não está disponível offline. Conecte-se e atualize para continuar.`,
});
const unsupportedForm = ({ form }: PortalWords): OfflineReadiness => ({
  state: 'ONLINE_REQUIRED',
  message: `${phrase('Esta', form)} possui recursos que exigem conexão para preenchimento neste aparelho.`,
});

const REASONS: Readonly<Partial<Record<string, (words: PortalWords) => OfflineReadiness>>> = {
  WORK_PACKAGE_SNAPSHOT_UNAVAILABLE: notPrepared,
  LOCALFIRST_GEO_OR_BUDGET_UNSUPPORTED: ({ form }) => ({
    state: 'ONLINE_REQUIRED',
    message: `As exigências de localização ou o tamanho ${phrase('desta', form)} exigem conexão para preenchimento.`,
  }),
  LOCALFIRST_AUTOMATION_UNSUPPORTED: unsupportedForm,
  LOCALFIRST_STRUCTURE_UNSUPPORTED: unsupportedForm,
  OFFLINE_QUESTION_UNSUPPORTED: unsupportedForm,
};

export function describeOfflineReadiness(
  row: RoutineRow,
  isReady: boolean,
  words: PortalWords,
): OfflineReadiness {
  if (row._work_package_conflict) {
    return {
      state: 'CONFLICT',
      message: 'Conflito detectado. Os dados locais foram preservados para análise.',
    };
  }
  if (isReady) return { state: 'READY', message: 'Disponível offline.' };
  const code = row._work_package_eligibility_code ?? '';
  if (/^(ILLUSTRATIONS?|MEDIA)_/.test(code)) {
    return {
      state: 'PREPARATION_PENDING',
      message: `As imagens ${phrase('desta', words.execution)} ainda não estão disponíveis neste aparelho. Conecte-se e atualize para continuar.`,
    };
  }
  if (row._work_package_operational === 'READY') return notPrepared(words);
  if (code === 'WORK_PACKAGE_OPERATION_NOT_AUTHORIZED' && row.status === 'CORRECAO_SOLICITADA') {
    return {
      state: 'ONLINE_REQUIRED',
      message: `A correção ${phrase('desta', words.execution)} precisa de conexão neste aparelho.`,
    };
  }
  return (REASONS[code] ?? needsConnection)(words);
}
