import { Box, Button, Fade, Paper } from '@mui/material';
import { useProtectedExit } from '../../../core/exit/useProtectedExit';
import { LOW_WINDOW } from '../../../core/theme';
import { useRestoreFocusAfterWork } from '../../../core/widgets/focus/restoreFocus';
import { createSubmitHandler } from '../../../core/widgets/forms/createSubmitHandler';
import {
  type InvalidFields,
  InvalidFieldsProvider,
} from '../../../core/widgets/forms/invalidFields/InvalidFields';
import { PolicyTabs, type PolicyTabsProps } from './PolicyTabs';

interface PolicyFormProps extends PolicyTabsProps {
  dirty: boolean;
  unread: InvalidFields;
  busy: boolean;
  /** The edits are being sent to the server. */
  isSending: boolean;
  discardText: string;
  /** Shows the save bar even if nothing has changed. */
  staysInView?: boolean;
  onDiscard: () => void;
  onSave: () => unknown;
}

/** Form with all policy rules on tabs, which are saved together. Disabled while saving. */
export function PolicyForm(props: PolicyFormProps) {
  const { dirty, unread, busy, isSending, discardText, staysInView = false, ...actions } = props;
  const { onDiscard, onSave, ...tabs } = actions;
  const exit = useProtectedExit({ enabled: dirty, isSending });
  useRestoreFocusAfterWork(busy);
  const canSave = dirty && Object.keys(tabs.errors).length === 0;

  return (
    <Box
      component="form"
      noValidate
      onSubmit={createSubmitHandler(() => canSave && !busy && !unread.focusFirst() && onSave())}
    >
      <Box inert={busy} sx={{ opacity: busy ? 0.6 : 1 }}>
        <InvalidFieldsProvider invalidFields={unread}>
          <PolicyTabs {...tabs} />
        </InvalidFieldsProvider>
      </Box>
      {/* fades out slowly, so that a double tap doesn't hit a rule below the bar */}
      <Fade in={dirty || staysInView} timeout={{ enter: 150, exit: 500 }} unmountOnExit>
        <Paper variant="outlined" sx={SAVE_BAR_STYLES}>
          {(dirty || !staysInView) && (
            <Button disabled={busy || !dirty} onClick={onDiscard}>
              {discardText}
            </Button>
          )}
          <Button type="submit" variant="contained" disabled={!canSave} loading={busy}>
            Salvar alterações
          </Button>
        </Paper>
      </Fade>
      {exit.dialog}
    </Box>
  );
}

/** Keeps the save bar visible at the bottom of the window, or above the navigation bar if the window is narrow. */
const SAVE_BAR_STYLES = {
  display: 'flex',
  justifyContent: 'flex-end',
  gap: 1,
  p: 1,
  mt: 1,
  position: 'sticky',
  bottom: { xs: 'calc(64px + env(safe-area-inset-bottom))', md: 8 },
  zIndex: 2,
  boxShadow: 3,
  // a double click on the disabled button would select text near it
  userSelect: 'none',
  [LOW_WINDOW]: { position: 'static' },
};
