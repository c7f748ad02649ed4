import { Button, Typography } from '@mui/material';
import { useEffect } from 'react';
import { describeEvidenceQueue } from '../../../../offline/evidence/evidenceRecords';
import { takeQueue } from '../../media/queueReading';
import { useExecutionEvidence } from '../../media/useExecutionEvidence';
import { knownId } from '../../opened/openedExecution';
import { useRunner, useRunnerState } from '../runnerContext';

/** The photos and files that are still on their way, which the rest of the screen learns of from here. */
export function QueueSummary() {
  const { runner } = useRunner();
  const { executionId } = runner.world;
  const { entries, refusal, error, online, isRead } = useExecutionEvidence(
    executionId,
    useRunnerState(({ execution }) => knownId(execution)),
  );
  useEffect(() => {
    if (isRead) void takeQueue(runner, entries);
  }, [runner, entries, isRead]);

  // what was taken here goes out with the execution that was created here
  const resting = entries.filter(({ isSending, awaitsExecution }) => !isSending && !awaitsExecution);
  const isStuck = resting.some(({ refused, attempts }) => refused || attempts > 0);
  if (error) {
    return (
      <Typography variant="caption" color="error">
        {error}
      </Typography>
    );
  }
  if (entries.length === 0) return null;
  const retryAll = () => resting.forEach((item) => void runner.media.retryQueued(item));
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
