import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import { WORK_PACKAGE_CONFLICT_CODES } from '../../../offline/localFirst/records/errorCodes';
import {
  mobileWorkPackageCoordinator,
  reconcileServerCancelledExecution,
} from '../../../offline/offlineStores';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { useNetworkUnavailable } from '../../core/connection/useNetworkUnavailable';
import { executionQueryKeys } from '../../core/executions/executionQueries';
import { invalidateQueriesAfterChange } from '../../core/saving/invalidateQueriesAfterChange';
import type { OpenedExecution } from '../opened/openedExecution';
import { isExecutionMissingOnPhone } from './openExecution';
import type { LocalViewRead } from './useExecutionStatusOnPhone';

/** Asks the server once what became of an execution that was cancelled or withdrawn while it was open. */
export function useRefreshEndedExecution(
  identity: OfflineIdentity | null,
  opened: OpenedExecution | null,
  local: LocalViewRead | null,
): void {
  const cache = useQueryClient();
  const isOffline = useNetworkUnavailable();
  const asked = useRef('');
  const { id, status, _localfirst, _localfirst_error = '' } = opened?.execution ?? {};
  const change = _localfirst
    ? WORK_PACKAGE_CONFLICT_CODES.find((code) => code === _localfirst_error)
    : status === 'CANCELADA'
      ? 'CANCELADA'
      : undefined;

  // reloads the form when the execution on the phone was withdrawn or refused, and again when its state changes, as
  // that may add the reason
  const withdrawal =
    _localfirst === true &&
    (isExecutionMissingOnPhone(local?.failure) || (local?.view?.progress.conflict === true && local.view));
  useEffect(() => {
    if (id && withdrawal) void cache.invalidateQueries({ queryKey: executionQueryKeys.structure(id) });
  }, [cache, id, withdrawal]);

  useEffect(() => {
    const question = `${id} ${change}`;
    if (!identity || !id || !change || isOffline || asked.current === question) return;
    asked.current = question;
    const ask = async () => {
      if (change === 'CANCELADA') {
        await reconcileServerCancelledExecution(identity, id);
        void invalidateQueriesAfterChange(cache, 'execution', [id]);
        return;
      }
      const { endedIds } = await mobileWorkPackageCoordinator.reconcileRemovedConflictsOnline(identity, [id]);
      if (endedIds.includes(id)) void invalidateQueriesAfterChange(cache, 'execution', [id]);
    };
    // if this fails, it is repeated when the form is opened again
    ask().catch(() => {});
  }, [cache, identity, id, change, isOffline]);
}
