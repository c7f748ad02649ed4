/*
 * Cancels the selected executions in one request, after the planner has typed a reason. The
 * selection and the lost-response flag live in `cancelling`, outside this dialog, so they outlast
 * it; the reason and the busy state are its own. `cancelAll` posts the ids, turns the response
 * into an outcome and hands that to a separate persistent dialog. If a response got lost earlier,
 * it first asks the server which executions are cancelled by now, so that those aren't reported as
 * refusals.
 */
import { Alert, Button, DialogActions, DialogContent, DialogTitle, TextField } from '@mui/material';
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { mayRequestHaveSucceeded } from '../../../../client/mayRequestHaveSucceeded';
import { optionalResponseData, responseData } from '../../../../client/responses';
import { rejectIfSessionReplaced } from '../../../../client/session/requestSession';
import { batchCancelResult } from '../../../../form/records/planningRecords';
import { id, list, record, text } from '../../../../text/data/schema';
import { inflect } from '../../../../text/words/agreement';
import { openPersistentDialog } from '../../../core/layout/PersistentDialogs';
import { useBusyAction } from '../../../core/saving/useBusyAction';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { BaseDialog } from '../../../core/widgets/dialogs/BaseDialog';
import { useIsMounted } from '../../../core/widgets/useIsMounted';
import { invalidateExecutionsAfterRequest } from '../invalidateExecutionsAfterRequest';
import { BatchCancelResultDialog } from './BatchCancelResultDialog';
import { buildCancelOutcome, formatExecutionCount } from './batchCancel';
import type { BatchCancelling } from './useBatchCancelling';

/**
 * Compared with the trimmed length: "  ab " counts as 2 and keeps the confirm button disabled,
 * while "abc" enables it. The text is also sent trimmed, so the server gets what was measured.
 */
const SHORTEST_REASON = 3;

interface BatchCancelDialogProps {
  cancelling: BatchCancelling;
  words: PortalWords;
}

/** Asks the planner for a reason, which is stored in the history of each cancelled execution. */
export function BatchCancelDialog({ cancelling, words }: BatchCancelDialogProps) {
  const { chosen, isResponseLost, markResponseLost, returnToSelection, endSelection, deselect } = cancelling;
  const cache = useQueryClient();
  const [reason, setReason] = useState('');
  const { busy, run } = useBusyAction();
  // Asked again after the awaits in `cancelAll`, because the dialog may be gone by the time the
  // response arrives.
  const isShown = useIsMounted();
  const ids = chosen.map(({ id }) => id);
  const counted = formatExecutionCount(ids.length, words);
  const { executions } = words;

  // Works with the `ids`, `chosen` and `isResponseLost` of the render in which the button was
  // clicked. Selecting other executions while the request runs therefore changes neither the
  // outcome nor what is deselected afterwards.
  async function cancelAll() {
    const request = ApiClient.post('/execucoes/cancelar-em-lote', {
      execucao_ids: ids,
      motivo_cancelamento: reason.trim(),
    });
    try {
      const response = await invalidateExecutionsAfterRequest(
        cache,
        ids,
        optionalResponseData(request, batchCancelResult),
      );
      // Needed on a retry only: executions cancelled by the first request are refused by the
      // second. If 3 are chosen, 2 are refused and one of those turns out to be cancelled, the
      // outcome is 2 cancelled and 1 refused.
      const cancelled = isResponseLost ? await loadCancelledExecutionIds() : new Set<string>();
      // An empty response becomes `{}`, which `buildCancelOutcome` counts as no refusals, so all
      // chosen executions are reported as cancelled.
      const outcome = buildCancelOutcome(response ?? {}, chosen, cancelled);
      // Ending the selection also resets the step and the lost-response flag. That would disturb a
      // planner who has already gone back to selecting, so in that case only the executions of
      // this request are deselected.
      if (isShown()) endSelection();
      else deselect(ids);
      // cancelling may take minutes: the result is shown even if the planner has left the page
      openPersistentDialog((close) => <BatchCancelResultDialog {...{ outcome, words }} onClose={close} />);
    } catch (failure) {
      // Set before rethrowing, so that the next attempt checks for executions this one may have
      // cancelled. The failure must still reach `run`, which started the action.
      if (mayRequestHaveSucceeded(failure)) markResponseLost();
      throw failure;
    }
  }

  // Leaves the request running, and `cancelAll` still opens the result when it ends. The response
  // counts as lost from now on, because the planner may submit the same executions again before it
  // arrives.
  function stopWaiting() {
    markResponseLost();
    returnToSelection();
  }

  return (
    <BaseDialog
      open
      fullWidth
      maxWidth="sm"
      busy={busy}
      onClose={returnToSelection}
      onStopWaiting={stopWaiting}
    >
      <DialogTitle>Cancelar {counted} em lote</DialogTitle>
      <DialogContent>
        <Alert severity="warning" sx={{ mb: 2 }}>
          Você selecionou {counted}. Apenas {executions} com status <strong>Pendente</strong> ou{' '}
          <strong>Em andamento</strong> serão {inflect('canceladas', executions)}. Registros finalizados, já
          cancelados ou fora do escopo operacional serão preservados e informados no relatório final.
        </Alert>
        <TextField
          autoFocus
          required
          fullWidth
          multiline
          minRows={3}
          label="Motivo do cancelamento"
          placeholder="Descreva o motivo do cancelamento em lote..."
          helperText={`Obrigatório (mínimo de ${SHORTEST_REASON} caracteres). Serão gravados eventos de auditoria.`}
          disabled={busy}
          value={reason}
          onChange={({ target }) => setReason(target.value)}
        />
      </DialogContent>
      <DialogActions>
        <Button disabled={busy} onClick={returnToSelection}>
          Voltar
        </Button>
        <Button
          variant="contained"
          color="error"
          loading={busy}
          disabled={ids.length === 0 || reason.trim().length < SHORTEST_REASON}
          onClick={() => run(cancelAll)}
        >
          Confirmar cancelamento
        </Button>
      </DialogActions>
    </BaseDialog>
  );
}

/** Asks the server, as the list on the screen may be filtered and lack some cancelled executions. */
async function loadCancelledExecutionIds(): Promise<Set<string>> {
  const params = { projecao: 'GRID' };
  // Only the id and the status of each row are read, as nothing else is needed to recognise a
  // cancelled execution.
  const reading = responseData(ApiClient.get('/execucoes', { params }), list(record({ id, status: text() })));
  const rows = await rejectIfSessionReplaced(reading);
  // May contain executions outside the selection, or ones cancelled by somebody else. This doesn't
  // distort the counts, as `buildCancelOutcome` only looks up the ids of refused items.
  return new Set(rows.filter(({ status }) => status === 'CANCELADA').map((row) => row.id));
}
