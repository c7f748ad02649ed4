/*
 * Shows a worker's unsent answer that conflicts with a newer one, and carries out the choice
 * between them. The draft comes from the runner's state under the question's id, or under a fixed
 * key for the final observation. Either choice first settles the conflict in the store; then the
 * worker's answer is saved, or its entry is removed from the outbox.
 */
import { Button, Stack, Typography } from '@mui/material';
import type { FormQuestion } from '../../../../form/records/formRecords';
import { FINAL_OBSERVATION } from '../../state/runnerState';
import { formatDraft } from '../../state/unsavedEntries';
import { removeConflictingOutboxAnswer } from '../../strategies/server/serverStrategy';
import { useRunnerContext, useRunnerState } from '../runnerContext';
import { AlertWithChoices } from './AlertWithChoices';

/**
 * Lets the worker choose between their unsent answer, which the alert shows, and another user's newer one in the field.
 * Also used for the final observation.
 */
export function ConflictingAnswerAlert({
  question,
  disabled,
}: {
  question?: FormQuestion;
  disabled: boolean;
}) {
  const { runner } = useRunnerContext();
  const key = question?.id ?? FINAL_OBSERVATION;
  // Undefined without a conflict. The alert then gets no children, and AlertWithChoices fades out
  // the content it last showed.
  const typed = useRunnerState(({ conflictingDrafts }) => conflictingDrafts[key]);

  function choose(isTaken: boolean) {
    // Has to come before the save, which is given only the question's id and not the answer
    // itself.
    runner.store.dispatch({ type: 'rivalSettled', key, isTaken });
    // Wrapped in a function so that keeping the current answer doesn't start a save.
    const save = () =>
      question ? runner.saving.saveAnswer(question.id) : runner.observation.saveFinalObservation();
    // ignores failures, as the runner's state keeps them for the notices
    (isTaken ? save() : removeConflictingOutboxAnswer(runner, key)).catch(() => {});
  }

  // A draft that formats to an empty text is shown as "Sem resposta", so that the worker can see
  // that their own answer was a blank one.
  return (
    <AlertWithChoices severity="warning">
      {typed && (
        <>
          Outra resposta chegou depois que você preencheu este campo. A sua não foi enviada:
          <Typography
            variant="body2"
            sx={{ my: 0.5, fontWeight: 700, whiteSpace: 'pre-line', overflowWrap: 'anywhere' }}
          >
            {question ? formatDraft(question, typed) || 'Sem resposta' : typed.text}
          </Typography>
          <Stack direction="row" spacing={1} useFlexGap sx={{ flexWrap: 'wrap' }}>
            <Button color="inherit" variant="outlined" disabled={disabled} onClick={() => choose(true)}>
              Usar a minha
            </Button>
            <Button color="inherit" disabled={disabled} onClick={() => choose(false)}>
              Manter a atual
            </Button>
          </Stack>
        </>
      )}
    </AlertWithChoices>
  );
}
