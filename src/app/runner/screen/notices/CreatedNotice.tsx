/*
 * Tells how an execution created on this phone stands with the server. An effect reads its entry
 * once and again on each change event, and the notice is derived from the latest entry on every
 * render. Executions of another kind, or a runner without an identity, start no reading.
 */
import { Alert, Typography } from '@mui/material';
import { useEffect, useState } from 'react';
import type { OfflineCreatedExecution } from '../../../../offline/creation/creationRecords';
import { MANUAL_OFFLINE_EXECUTION_EVENT } from '../../../../offline/localChanges';
import { roadOf } from '../../opened/openedExecution';
import { useRunner, useRunnerState } from '../runnerContext';
import { createdNotice } from './noticeOfCreated';

/** The phone sends it while the form is open: what the server says of it then appears by itself. */
export function CreatedNotice() {
  const { world } = useRunner().runner;
  const isCreated = useRunnerState(({ execution }) => roadOf(execution) === 'created');
  const [entry, setEntry] = useState<OfflineCreatedExecution | null>(null);
  useEffect(() => {
    const { identity, executionId, created } = world;
    if (!isCreated || !identity) return;
    // One signal does both parts of the cleanup: it removes the listener, and it marks reads that
    // are still running as outdated.
    const screen = new AbortController();
    const read = async () => {
      const found = await created.resolveExecutionMapping(identity, executionId);
      // The read may end after the form was closed or the effect ran again; its result must not
      // replace newer content then.
      if (!screen.signal.aborted) setEntry(found);
    };
    // a closed vault takes nothing from the screen
    const onChange = () => void read().catch(() => {});
    // The event only reports later changes, so the present entry has to be read at once.
    onChange();
    window.addEventListener(MANUAL_OFFLINE_EXECUTION_EVENT, onChange, { signal: screen.signal });
    return () => screen.abort();
  }, [isCreated, world]);

  // Null until the first read has found an entry, so nothing is shown up to then.
  const notice = entry && createdNotice(entry);
  if (!notice) return null;
  return (
    <Alert severity={notice.severity} data-testid="runner-created-notice">
      {notice.text}
      {notice.refusal && (
        <Typography variant="body2" sx={{ mt: 0.5, whiteSpace: 'pre-line', fontWeight: 700 }}>
          {notice.refusal}
        </Typography>
      )}
    </Alert>
  );
}
