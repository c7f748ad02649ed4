import { Alert, Typography } from '@mui/material';
import { useEffect, useState } from 'react';
import { acceptsPhotosOrFiles } from '../../../../form/questionTypes';
import type { OfflineCreatedExecution } from '../../../../offline/creation/creationRecords';
import { MANUAL_OFFLINE_EXECUTION_EVENT } from '../../../../offline/localChanges';
import { saveStrategyOf } from '../../opened/openedExecution';
import { questionsIn } from '../../state/runnerState';
import { useRunnerContext, useRunnerState } from '../runnerContext';
import { describeCreatedExecutionUpload } from './describeCreatedExecutionUpload';

/**
 * Says whether the server has accepted an execution that was created on this phone. Updates itself, as that may happen
 * while the form is open.
 */
export function CreatedOnPhoneNotice() {
  const { runner, words } = useRunnerContext();
  const { deps } = runner;
  const hasFiles = useRunnerState(({ sections }) => questionsIn(sections).some(acceptsPhotosOrFiles));
  const isCreated = useRunnerState(({ execution }) => saveStrategyOf(execution) === 'created');
  const [entry, setEntry] = useState<OfflineCreatedExecution | null>(null);
  useEffect(() => {
    const { identity, executionId, created } = deps;
    if (!isCreated || !identity) return;
    const screen = new AbortController();
    const read = async () => {
      const found = await created.resolveExecutionMapping(identity, executionId);
      if (!screen.signal.aborted) setEntry(found);
    };
    // while the vault is closed, the notice stays as it is
    const onChange = () => void read().catch(() => {});
    onChange();
    window.addEventListener(MANUAL_OFFLINE_EXECUTION_EVENT, onChange, { signal: screen.signal });
    return () => screen.abort();
  }, [isCreated, deps]);

  // no notice once the server has everything, as its version then replaces the phone's
  const notice = isCreated && entry && describeCreatedExecutionUpload(entry, words);
  if (!notice) return null;
  return (
    <Alert severity={notice.severity} data-testid="runner-created-notice">
      {notice.text}
      {notice.refusal && (
        <Typography variant="body2" sx={{ mt: 0.5, whiteSpace: 'pre-line', fontWeight: 700 }}>
          {notice.refusal}
        </Typography>
      )}
      {notice.hidesSentFiles && hasFiles && (
        <Typography variant="body2" sx={{ mt: 0.5 }}>
          As fotos e os arquivos que o servidor já recebeu não aparecem nesta cópia.
        </Typography>
      )}
    </Alert>
  );
}
