/*
 * Shows how a batch cancellation ended: a coloured summary and, if the server gave details, a
 * scrollable list of refusals. It receives a finished outcome and only formats it, so it needs
 * neither the selection nor the page it came from.
 */
import { Alert, Box, Button, DialogActions, DialogContent, DialogTitle, Typography } from '@mui/material';
import { formatNumberPtBr } from '../../../../text/numbers';
import { inflect } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { BaseDialog } from '../../../core/widgets/dialogs/BaseDialog';
import { type CancelOutcome, formatBatchCancelSummary, formatRefusals } from './batchCancel';

interface BatchCancelResultDialogProps {
  outcome: CancelOutcome;
  words: PortalWords;
  onClose: () => void;
}

/** Lists the executions that couldn't be cancelled, with the reasons. */
export function BatchCancelResultDialog({ outcome, words, onClose }: BatchCancelResultDialogProps) {
  // The severity is `success` without refusals, `error` if nothing was cancelled, and `warning` if
  // both occurred.
  const { severity, text } = formatBatchCancelSummary(outcome, words);
  const { Executions } = words;
  // Can be empty although `refusedCount` isn't: a response with only `nao_canceladas: 1` has no
  // items to list. The list and its heading are then left out, and the summary alone gives the
  // number.
  const refused = formatRefusals(outcome, words);
  return (
    <BaseDialog open fullWidth maxWidth="sm" onClose={onClose}>
      <DialogTitle>Resultado do Cancelamento em Lote</DialogTitle>
      <DialogContent>
        <Alert severity={severity}>{text}</Alert>
        {refused.length > 0 && (
          <>
            <Typography variant="subtitle2" sx={{ mt: 2, mb: 1 }}>
              {Executions} não {inflect('canceladas', Executions)} ({formatNumberPtBr(outcome.refusedCount)}):
            </Typography>
            {/* focusable, so that keyboard users can scroll the list */}
            <Box component="ul" tabIndex={0} sx={REFUSED}>
              {refused.map((line) => (
                <li key={line.id}>{line.text}</li>
              ))}
            </Box>
          </>
        )}
      </DialogContent>
      <DialogActions>
        <Button autoFocus onClick={onClose}>
          Fechar
        </Button>
      </DialogActions>
    </BaseDialog>
  );
}

/**
 * The limited height makes a long list scroll inside the dialog.
 */
const REFUSED = {
  maxHeight: 240,
  overflowY: 'auto',
  m: 0,
  p: 1.5,
  listStyle: 'none',
  border: 1,
  borderColor: 'divider',
  borderRadius: 1,
};
