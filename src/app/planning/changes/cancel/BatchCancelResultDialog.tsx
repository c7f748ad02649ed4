import { Alert, Box, Button, DialogActions, DialogContent, DialogTitle, Typography } from '@mui/material';
import { formatNumberPtBr } from '../../../../text/numbers';
import { agree } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { BaseDialog } from '../../../core/widgets/dialogs/BaseDialog';
import { type BatchCancelResult, batchCancelSummary, refusedLines } from './batchCancel';

interface BatchCancelResultDialogProps {
  result: BatchCancelResult;
  words: PortalWords;
  onClose: () => void;
}

/** Which executions were left as they were, and why. */
export function BatchCancelResultDialog({ result, words, onClose }: BatchCancelResultDialogProps) {
  const { severity, text } = batchCancelSummary(result, words);
  const { Executions } = words;
  const refused = refusedLines(result, words);
  return (
    <BaseDialog open fullWidth maxWidth="sm" onClose={onClose}>
      <DialogTitle>Resultado do Cancelamento em Lote</DialogTitle>
      <DialogContent>
        <Alert severity={severity}>{text}</Alert>
        {refused.length > 0 && (
          <>
            <Typography variant="subtitle2" sx={{ mt: 2, mb: 1 }}>
              {Executions} não {agree('canceladas', Executions)} ({formatNumberPtBr(result.nao_canceladas)}):
            </Typography>
            {/* it scrolls, so the keyboard must reach it */}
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
