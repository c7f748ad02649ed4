import { Button, Typography } from '@mui/material';
import { useEffect } from 'react';
import { waitingEvidence } from '../../../../offline/evidence/evidenceQueue';
import { describeEvidenceQueue } from '../../../../offline/evidence/evidenceRecords';
import { showQueuedEvidence } from '../../media/showQueuedEvidence';
import { useRefusedRemovalNotice } from '../../media/useRefusedRemovalNotice';
import { useUnsentEvidence } from '../../media/useUnsentEvidence';
import { serverExecutionIdOf } from '../../opened/openedExecution';
import { isCorrectionRequested } from '../../state/runnerFacts';
import { useRunnerContext, useRunnerState } from '../runnerContext';

/** Says how many photos and files aren't sent yet. Also copies the upload queue into the runner's state. */
export function UploadQueueSummary() {
  const { runner } = useRunnerContext();
  const { executionId } = runner.deps;
  const { entries, refusal, removals, error, online, isRead } = useUnsentEvidence(
    executionId,
    useRunnerState(({ execution }) => serverExecutionIdOf(execution)),
  );
  useRefusedRemovalNotice(runner, removals);
  const isSentBack = useRunnerState(isCorrectionRequested);
  useEffect(() => {
    if (!isSentBack) return;
    // in a correction, retries refused files, which the server may accept now
    waitingEvidence.retry(executionId).catch(() => {});
  }, [executionId, isSentBack]);
  useEffect(() => {
    if (isRead) void showQueuedEvidence(runner, entries);
  }, [runner, entries, isRead]);

  // leaves out files that can't be sent yet, as their execution isn't on the server
  const waitingFiles = entries.filter(({ isSending, awaitsExecution }) => !isSending && !awaitsExecution);
  const isStuck = waitingFiles.some(({ refused, attempts }) => refused || attempts > 0);
  if (error) {
    return (
      <Typography variant="caption" color="error">
        {error}
      </Typography>
    );
  }
  if (entries.length === 0) return null;
  const retryAll = () => waitingFiles.forEach((item) => void runner.media.retryQueuedUpload(item));
  return (
    <>
      <Typography variant="caption" role="status">
        {describeEvidenceQueue(entries, online)}
      </Typography>
      {isStuck && online && !refusal?.isOver && (
        <Button size="small" onClick={retryAll}>
          Tentar novamente
        </Button>
      )}
    </>
  );
}
