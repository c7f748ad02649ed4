import CloseIcon from '@mui/icons-material/Close';
import { Button, Stack, Typography } from '@mui/material';
import { formatNumberPtBr } from '../../../text/numbers';
import { ActionButton } from '../../core/widgets/ActionButton';
import type { BatchCancelling } from '../changes/cancel/useBatchCancelling';
import type { PlanningWords } from '../planningWords';

interface SelectionBarProps {
  cancelling: BatchCancelling;
  words: PlanningWords;
}

export function SelectionBar({ cancelling, words: { agreeing } }: SelectionBarProps) {
  const count = cancelling.selection?.ids.length ?? 0;
  return (
    <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
      <Typography role="status" variant="body2">
        {formatNumberPtBr(count)} {agreeing('selecionada(s)', 'selecionado(s)')}
      </Typography>
      <Button
        variant="contained"
        color="error"
        size="small"
        disabled={count === 0}
        onClick={cancelling.confirm}
      >
        Cancelar {agreeing('selecionadas', 'selecionados')}
      </Button>
      <ActionButton label="Sair da seleção" onClick={cancelling.leave}>
        <CloseIcon />
      </ActionButton>
    </Stack>
  );
}
