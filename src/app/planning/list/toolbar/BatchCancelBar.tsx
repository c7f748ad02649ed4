/*
 * Shows how many executions are selected for cancelling, with one button to confirm and one to
 * leave the selection. The bar has no state of its own: count and actions come from `cancelling`,
 * which the toolbar also reads to decide whether the bar appears.
 */
import CloseIcon from '@mui/icons-material/Close';
import { Button, Stack, Typography } from '@mui/material';
import { formatNumberPtBr } from '../../../../text/numbers';
import { inflect } from '../../../../text/words/agreement';
import { APP_BAR_HEIGHT } from '../../../core/layout/frameSizes';
import { LOW_WINDOW } from '../../../core/theme';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { ActionButton } from '../../../core/widgets/ActionButton';
import type { BatchCancelling } from '../../changes/cancel/useBatchCancelling';

interface BatchCancelBarProps {
  cancelling: BatchCancelling;
  words: PortalWords;
  isNarrow: boolean;
}

export function BatchCancelBar({ cancelling, words: { executions }, isNarrow }: BatchCancelBarProps) {
  // A missing selection counts as 0, which disables the cancel button just as an empty one does.
  const count = cancelling.selection?.ids.length ?? 0;
  // The status role lets screen readers announce a new count while the focus stays on the list.
  return (
    <Stack direction="row" spacing={1} sx={isNarrow ? BELOW_APP_BAR : BAR}>
      <Typography role="status" variant="body2" sx={{ flex: isNarrow ? 1 : undefined }}>
        {formatNumberPtBr(count)} {inflect('selecionada', executions)}(s)
      </Typography>
      <Button
        variant="contained"
        color="error"
        size="small"
        disabled={count === 0}
        onClick={cancelling.confirm}
      >
        Cancelar {inflect('selecionadas', executions)}
      </Button>
      <ActionButton label="Sair da seleção" onClick={cancelling.endSelection}>
        <CloseIcon />
      </ActionButton>
    </Stack>
  );
}

/**
 * Declared below the component, which works because it is read only on rendering, after the module
 * has loaded.
 */
const BAR = { alignItems: 'center' };

/** Sticky on phones, so that it stays visible while the user selects cards further down. */
const BELOW_APP_BAR = {
  ...BAR,
  position: 'sticky',
  top: APP_BAR_HEIGHT,
  [LOW_WINDOW]: { position: 'static' },
  zIndex: 'appBar',
  py: 1,
  mb: 1,
  bgcolor: 'background.default',
  borderBottom: 1,
  borderColor: 'divider',
};
