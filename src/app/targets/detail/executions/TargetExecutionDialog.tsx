import { DialogContent } from '@mui/material';
import { Suspense } from 'react';
import { useIsPhone } from '../../../core/layout/useIsPhone';
import { lazyComponent } from '../../../core/lazyComponent';
import { BaseDialog } from '../../../core/widgets/dialogs/BaseDialog';

const ExecutionResultPage = lazyComponent(
  () => import('../../../results/execution/ExecutionResultPage'),
  'ExecutionResultPage',
);

interface TargetExecutionDialogProps {
  executionId: string | null;
  onClose: () => void;
}

/** The result of an execution, over the page of its target. */
export function TargetExecutionDialog({ executionId, onClose }: TargetExecutionDialogProps) {
  const isPhone = useIsPhone();
  return (
    <BaseDialog
      open={executionId !== null}
      onClose={onClose}
      fullWidth
      maxWidth="lg"
      fullScreen={isPhone}
      aria-label="Resultado"
    >
      <DialogContent sx={{ px: { xs: 2, sm: 3 } }}>
        {executionId && (
          <Suspense>
            <ExecutionResultPage executionId={executionId} onClose={onClose} />
          </Suspense>
        )}
      </DialogContent>
    </BaseDialog>
  );
}
