import { Button, Stack, Typography } from '@mui/material';
import type { FormQuestion } from '../../../../form/records/formRecords';
import { FINAL_OBSERVATION } from '../../state/runnerState';
import { draftInWords } from '../../state/unstoredWork';
import { useRunner, useRunnerState } from '../runnerContext';
import { ChoiceAlert } from './ChoiceAlert';

/**
 * At a question, or at the closing remark: what the worker had entered before the app ended, where somebody else has
 * answered since. The field shows the later answer.
 */
export function RivalAnswer({ question, disabled }: { question?: FormQuestion; disabled: boolean }) {
  const { store, saving, observation } = useRunner().runner;
  const key = question?.id ?? FINAL_OBSERVATION;
  const typed = useRunnerState(({ rivals }) => rivals[key]);

  function choose(isTaken: boolean) {
    store.tell({ type: 'rivalSettled', key, isTaken });
    // what went wrong stands in the state, where the screen shows it
    if (isTaken) (question ? saving.save(question.id) : observation.save()).catch(() => {});
  }

  return (
    <ChoiceAlert severity="warning">
      {typed && (
        <>
          Outra resposta chegou depois que você preencheu este campo. A sua não foi enviada:
          <Typography
            variant="body2"
            sx={{ my: 0.5, fontWeight: 700, whiteSpace: 'pre-line', overflowWrap: 'anywhere' }}
          >
            {question ? draftInWords(question, typed) || 'Sem resposta' : typed.text}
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
    </ChoiceAlert>
  );
}
