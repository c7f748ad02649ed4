import SaveIcon from '@mui/icons-material/Save';
import { Box, Button, Stack } from '@mui/material';
import type { ReactNode } from 'react';
import { createSubmitHandler } from '../../../core/widgets/forms/createSubmitHandler';
import {
  type InvalidFields,
  InvalidFieldsProvider,
} from '../../../core/widgets/forms/invalidFields/InvalidFields';

interface PropertiesFormProps {
  dirty: boolean;
  unread: InvalidFields;
  disabled: boolean;
  saveText: string;
  onSave: () => unknown;
  children?: ReactNode;
}

/** Form whose fields are saved together, by the button below them or by Enter in any field. */
export function PropertiesForm({ dirty, unread, disabled, saveText, onSave, children }: PropertiesFormProps) {
  return (
    <Stack component="form" noValidate useFlexGap spacing={2} onSubmit={createSubmitHandler(onSave)}>
      <InvalidFieldsProvider invalidFields={unread}>{children}</InvalidFieldsProvider>
      <Box sx={{ py: 2, mb: -2, ...(dirty && STICKY_BUTTON_STYLE) }}>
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
 * Keeps the save button visible while there are unsaved edits. Not on narrow windows, where notices appear in the same
 * place.
 */
const STICKY_BUTTON_STYLE = {
  position: { lg: 'sticky' },
  bottom: -16,
  zIndex: 2,
  bgcolor: 'background.paper',
};
