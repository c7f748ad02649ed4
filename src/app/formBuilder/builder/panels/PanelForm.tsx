import SaveIcon from '@mui/icons-material/Save';
import { Box, Button, Stack } from '@mui/material';
import type { ReactNode } from 'react';
import { submitting } from '../../../core/widgets/forms/submitting';
import { FieldsOfRecord, type UnreadTexts } from '../../../core/widgets/forms/unread/UnreadTexts';

interface PanelFormProps {
  /** There is something to save. */
  dirty: boolean;
  unread: UnreadTexts;
  disabled: boolean;
  saveText: string;
  onSave: () => unknown;
  children?: ReactNode;
}

/** Fields that are saved together, by the button below them or by Enter in any of them. */
export function PanelForm({ dirty, unread, disabled, saveText, onSave, children }: PanelFormProps) {
  return (
    <Stack component="form" noValidate useFlexGap spacing={2} onSubmit={submitting(onSave)}>
      <FieldsOfRecord unread={unread}>{children}</FieldsOfRecord>
      <Box sx={{ py: 2, mb: -2, ...(dirty && AT_HAND) }}>
        <Button
          type="submit"
          variant="contained"
          fullWidth
          startIcon={<SaveIcon />}
          disabled={disabled || !dirty}
        >
          {saveText}
        </Button>
      </Box>
    </Stack>
  );
}

/**
 * However far down the fields go, what waits to be saved can be: the button rests at the lower edge of the panel. Where
 * the panel covers the page, its messages rest there.
 */
const AT_HAND = { position: { lg: 'sticky' }, bottom: -16, zIndex: 2, bgcolor: 'background.paper' };
