/**
 * Why a row of the worker's list can't be opened on this phone right now. The sentences are the same in every Portal,
 * whatever it calls an execution.
 */
import type { RoutineRow } from '../../../../form/records/executionRecords';

export interface OfflineReadiness {
  state: 'READY' | 'PREPARATION_PENDING' | 'ONLINE_REQUIRED' | 'CONFLICT';
  message: string;
}

export const NEEDS_CONNECTION: OfflineReadiness = {
  state: 'ONLINE_REQUIRED',
  message: 'Esta execução precisa de conexão para continuar neste aparelho.',
};
export const NOT_PREPARED: OfflineReadiness = {
  state: 'PREPARATION_PENDING',
  message: 'Esta execução ainda não está disponível offline. Conecte-se e atualize para continuar.',
};
const UNSUPPORTED_FORM: OfflineReadiness = {
  state: 'ONLINE_REQUIRED',
  message: 'Este formulário possui recursos que exigem conexão para preenchimento neste aparelho.',
};

const REASONS: Readonly<Partial<Record<string, OfflineReadiness>>> = {
  WORK_PACKAGE_SNAPSHOT_UNAVAILABLE: NOT_PREPARED,
  LOCALFIRST_GEO_OR_BUDGET_UNSUPPORTED: {
    state: 'ONLINE_REQUIRED',
    message: 'As exigências de localização ou o tamanho deste formulário exigem conexão para preenchimento.',
  },
  LOCALFIRST_AUTOMATION_UNSUPPORTED: UNSUPPORTED_FORM,
  LOCALFIRST_STRUCTURE_UNSUPPORTED: UNSUPPORTED_FORM,
  OFFLINE_QUESTION_UNSUPPORTED: UNSUPPORTED_FORM,
};

export function describeOfflineReadiness(row: RoutineRow, isReady: boolean): OfflineReadiness {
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
      message:
        'As imagens desta execução ainda não estão disponíveis neste aparelho. Conecte-se e atualize para continuar.',
    };
  }
  if (row._work_package_operational === 'READY') return NOT_PREPARED;
  if (code === 'WORK_PACKAGE_OPERATION_NOT_AUTHORIZED' && row.status === 'CORRECAO_SOLICITADA') {
    return {
      state: 'ONLINE_REQUIRED',
      message: 'A correção desta execução precisa de conexão neste aparelho.',
    };
  }
  return REASONS[code] ?? NEEDS_CONNECTION;
}
