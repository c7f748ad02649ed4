/*
 * Shows an execution's result in a dialog and loads the code of the result page only when it is
 * needed. The id steers everything: null keeps the dialog closed and the query disabled, while an
 * id opens it and lets the import start. The loaded page then receives the id and the same way to
 * close.
 */
import CloseIcon from '@mui/icons-material/Close';
import { Box, Button, DialogContent } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { useIsPhoneWidth } from '../../../core/layout/useIsPhoneWidth';
import { chunkQuery } from '../../../core/lazyLoading/loadChunk';
import { BaseDialog } from '../../../core/widgets/dialogs/BaseDialog';
import { QueryContent } from '../../../core/widgets/loading/QueryContent';

interface TargetExecutionDialogProps {
  executionId: string | null;
  /**
   * Called by the dialog itself, by the button shown until the page is loaded, and by the loaded
   * page.
   */
  onClose: () => void;
}

/** Shows the result of an execution over the target's page. */
export function TargetExecutionDialog({ executionId, onClose }: TargetExecutionDialogProps) {
  const isPhone = useIsPhoneWidth();
  const isOpen = executionId !== null;
  // This queries the page's module, not the execution, so one result serves every id.
  const file = useQuery({
    ...chunkQuery('execution-result', () => import('../../../results/execution/ExecutionResultPage')),
    enabled: isOpen,
  });
  return (
    <BaseDialog
      open={isOpen}
      onClose={onClose}
      fullWidth
      maxWidth="lg"
      fullScreen={isPhone}
      aria-label="Resultado"
    >
      <DialogContent sx={{ px: { xs: 2, sm: 3 }, py: 0 }}>
        {/* inner padding, as padding of the scroll container would show answers above the sticky tabs */}
        <Box sx={{ py: 2.5 }}>
          {executionId && (
            <QueryContent query={file} loadingText="Carregando...">
              {({ ExecutionResultPage }) => (
                <ExecutionResultPage executionId={executionId} onClose={onClose} />
              )}
            </QueryContent>
          )}
          {/* the loaded page has its own close button */}
          {!file.data && (
            <Button startIcon={<CloseIcon />} onClick={onClose}>
              Fechar
            </Button>
          )}
        </Box>
      </DialogContent>
    </BaseDialog>
  );
}
