/*
 * Lets the worker confirm or change the proposed dates of follow-up executions, then finishes the
 * current one with them. The proposals in the runner's store decide whether the dialog exists at
 * all; the dates being edited live only in the component. Going back empties the proposals without
 * finishing anything, while confirming passes one date per proposal to the runner.
 */
import { Button, DialogActions, DialogContent, Divider, Stack, Typography } from '@mui/material';
import { useState } from 'react';
import type { ScheduleProposal } from '../../../../form/records/fillingRecords';
import { todayInSaoPaulo } from '../../../../text/time/dates';
import { phrase } from '../../../../text/words/agreement';
import { BaseDialog } from '../../../core/widgets/dialogs/BaseDialog';
import { DialogTitleWithClose } from '../../../core/widgets/dialogs/DialogTitleWithClose';
import { DateField } from '../../../core/widgets/forms/fields/DateField';
import { useRunnerContext, useRunnerState } from '../runnerContext';

/** Asks for the dates of further executions that the finish creates. */
export function ScheduleNextExecutionsDialog() {
  const proposals = useRunnerState((state) => state.proposals);
  // The content is unmounted once the list is empty, which discards the edited dates. The next
  // proposals then start from their own dates instead of earlier input.
  return proposals.length > 0 && <ScheduleDialogContent proposals={proposals} />;
}

function ScheduleDialogContent({ proposals }: { proposals: readonly ScheduleProposal[] }) {
  const { runner, words } = useRunnerContext();
  const isActionRunning = useRunnerState((state) => state.action !== null);
  // The function runs only on the first render, so later renders don't overwrite what the worker
  // has chosen. Dates are kept by acao_id: two proposals with the same id would share one date.
  const [dates, setDates] = useState(() =>
    Object.fromEntries(proposals.map(({ acao_id, data_programada }) => [acao_id, data_programada])),
  );
  const today = todayInSaoPaulo();
  // Gives '' for a missing date, which sorts before any other text. The confirm button's check for
  // dates before today therefore also blocks empty fields.
  const dateOf = ({ acao_id }: ScheduleProposal) => dates[acao_id] ?? '';
  // There is no separate open flag: emptying the proposals in the store is what closes the dialog.
  const close = () => runner.store.dispatch({ type: 'schedulesProposed', proposals: [] });
  // Sends every proposal, including those whose date was left as proposed, in their original
  // order.
  const confirm = () =>
    runner.finishing.finishExecution(
      proposals.map((proposal) => ({ acao_id: proposal.acao_id, data_programada: dateOf(proposal) })),
    );

  return (
    <BaseDialog open busy={isActionRunning} onClose={close} fullWidth maxWidth="sm">
      <DialogTitleWithClose onClose={close} disabled={isActionRunning}>
        {proposals.length === 1
          ? `Programar ${phrase('próxima', words.Execution)}`
          : `Programar ${phrase('próximas', words.Executions)}`}
      </DialogTitleWithClose>
      <DialogContent>
        <Stack spacing={2} divider={<Divider />}>
          {proposals.map((proposal) => {
            // An empty field isn't called past, so it shows no error, though it still blocks
            // confirming. Dates are compared as text, which needs year, month and day in that
            // order and padded with zeros: a month "9" would sort after "10".
            const isPast = dateOf(proposal) !== '' && dateOf(proposal) < today;
            return (
              <Stack key={proposal.acao_id} spacing={1.5}>
                <Typography component="h3" variant="subtitle1">
                  {proposal.formulario_destino_nome || phrase('Nova', words.execution)}
                </Typography>
                <DateField
                  required
                  label="Data programada"
                  value={dateOf(proposal)}
                  onChange={(date) => setDates({ ...dates, [proposal.acao_id]: date })}
                  error={isPast}
                  helperText={isPast && 'Escolha uma data de hoje em diante.'}
                  min={today}
                />
              </Stack>
            );
          })}
        </Stack>
      </DialogContent>
      <DialogActions>
        <Button disabled={isActionRunning} onClick={close}>
          Voltar
        </Button>
        <Button
          variant="contained"
          disabled={isActionRunning || proposals.some((proposal) => dateOf(proposal) < today)}
          onClick={confirm}
        >
          Confirmar programação
        </Button>
      </DialogActions>
    </BaseDialog>
  );
}
