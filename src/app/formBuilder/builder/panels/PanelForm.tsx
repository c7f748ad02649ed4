import SaveIcon from '@mui/icons-material/Save';
import { Box, Button, Stack } from '@mui/material';
import type { ReactNode } from 'react';
import { createSubmitHandler } from '../../../core/widgets/forms/createSubmitHandler';
import {
  type InvalidFields,
  InvalidFieldsProvider,
} from '../../../core/widgets/forms/invalidFields/InvalidFields';

interface PanelFormProps {
  /** There is something to save. */
  dirty: boolean;
  unread: InvalidFields;
  disabled: boolean;
  saveText: string;
  onSave: () => unknown;
  children?: ReactNode;
}

/** Fields that are saved together, by the button below them or by Enter in any of them. */
export function PanelForm({ dirty, unread, disabled, saveText, onSave, children }: PanelFormProps) {
  return (
    <Stack component="form" noValidate useFlexGap spacing={2} onSubmit={createSubmitHandler(onSave)}>
      <InvalidFieldsProvider invalidFields={unread}>{children}</InvalidFieldsProvider>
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
