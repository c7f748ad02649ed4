import type { TargetRecord } from '../../../client/records/target';
import { useRecordChanges } from '../../core/grid/records/useRecordChanges';
import { useAuth } from '../../core/session/authContext';
import { targetQueryKeys } from '../targetQueries';

/** Creating, editing and inactivating targets, from the list as from the phone's screen. */
export function useTargetChanges() {
  const keys = targetQueryKeys(useAuth().session?.user);
  return useRecordChanges<TargetRecord>({
    endpoint: '/alvos',
    refreshes: [keys.grid, keys.filterOptions],
    removal: {
      title: 'Confirmar inativação',
      message: 'O registro será inativado e deixará de aparecer para novas operações.',
    },
  });
}

export type TargetChanges = ReturnType<typeof useTargetChanges>;
