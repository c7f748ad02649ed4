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
  /** What was edited is on its way to the server. */
  isSending: boolean;
  discardText: string;
  /** The bar to save by is there before there is anything to save. */
  staysInView?: boolean;
  onDiscard: () => void;
  onSave: () => unknown;
}

/** The rules under their tabs, saved together. While that is on its way nothing can be edited. */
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
      {/* it goes slowly, so that the second tap of a fast finger doesn't change a rule below it */}
      <Fade in={dirty || staysInView} timeout={{ enter: 150, exit: 500 }} unmountOnExit>
        <Paper variant="outlined" sx={AT_HAND}>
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

/** However far down the rules go: at the lower edge of the window, or above the bar that a narrow one has there. */
const AT_HAND = {
  display: 'flex',
  justifyContent: 'flex-end',
  gap: 1,
  p: 1,
  mt: 1,
  position: 'sticky',
  bottom: { xs: 'calc(64px + env(safe-area-inset-bottom))', md: 8 },
  zIndex: 2,
  boxShadow: 3,
  // a double click on a button that is already at work would select what stands near it
  userSelect: 'none',
  [LOW_WINDOW]: { position: 'static' },
};
