/*
 * Connects the runner screen to the conflict dialog. The alert follows `notice`, while the dialog
 * follows its own open flag, and both the button and the dialog need an identity. The button sets
 * the flag, and closing or resolving clears it.
 */
import { Alert, Button } from '@mui/material';
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { useNetworkUnavailable } from '../../../core/connection/useNetworkUnavailable';
import { executionQueryKeys } from '../../../core/executions/executionQueries';
import { useAuth } from '../../../core/session/authContext';
import type { ServerConflictNotice } from '../../screen/notices/serverConflictNotice';
import { useRunnerContext } from '../../screen/runnerContext';
import { LocalFirstConflictResolutionDialog } from './LocalFirstConflictResolutionDialog';

/**
 * Shows a conflict with the server, with a button to resolve it. The dialog stays open when the alert disappears
 * because the server has accepted the answers.
 */
export function ServerConflictAlert({ notice }: { notice: ServerConflictNotice | null }) {
  const { runner, words } = useRunnerContext();
  const { identity, executionId, stage, announceLocalProgress } = runner.deps;
  const { canOperateExecutions, hasPermission } = useAuth();
  const online = !useNetworkUnavailable();
  const cache = useQueryClient();
  // Kept apart from `notice`, so that a notice that becomes null doesn't unmount the dialog in the
  // middle of its work.
  const [isOpen, setIsOpen] = useState(false);

  // Runs only after a resolved conflict; plain closing just clears the flag.
  function finish() {
    setIsOpen(false);
    announceLocalProgress();
    // Marks the cached structure of this execution as stale, so it is fetched again where it is in
    // use. The success message doesn't wait for that.
    void cache.invalidateQueries({ queryKey: executionQueryKeys.structure(executionId) });
    stage.succeed('Reconciliação concluída e confirmada pelo servidor.');
  }

  // Attached to the alert only if the notice is resolvable and there is an identity, as the dialog
  // can't be rendered without one.
  const open = (
    <Button
      color="inherit"
      size="small"
      data-testid="runner-open-conflict-resolution"
      onClick={() => setIsOpen(true)}
    >
      Resolver conflito
    </Button>
  );
  return (
    <>
      {notice && (
        <Alert
          severity={notice.severity}
          data-testid={notice.testId}
          action={notice.isResolvable && identity ? open : undefined}
        >
          {notice.text}
        </Alert>
      )}
      {isOpen && identity && (
        <LocalFirstConflictResolutionDialog
          identity={identity}
          executionId={executionId}
          executionSingular={words.Execution}
          hasReconcilePermission={canOperateExecutions && hasPermission('EXECUCOES_RECONCILIAR')}
          online={online}
          onClose={() => setIsOpen(false)}
          onResolved={finish}
        />
      )}
    </>
  );
}
