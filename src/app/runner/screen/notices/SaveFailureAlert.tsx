import { Alert, Box, Button, GlobalStyles } from '@mui/material';
import { LOW_WINDOW } from '../../../core/theme';
import { useDebouncedValue } from '../../../core/widgets/useDebouncedValue';
import { useElementHeight } from '../../../core/widgets/useElementHeight';
import { useRunnerContext, useRunnerState } from '../runnerContext';
import { shouldOfferVaultUnlock, unconfirmedAnswersText, unsavedAnswersText } from './unsavedAnswersText';

/** Maximum height: with the keyboard open, most of the window has to remain for the field. */
const MAX_HEIGHT = 'clamp(120px, 30dvh, 200px)';

/** Names answers that aren't saved or confirmed, and stays in view while the worker types. */
export function SaveFailureAlert({ footerHeight }: { footerHeight: number }) {
  const { deps } = useRunnerContext().runner;
  // debounced: pressing a button also saves the field that loses the focus, and an alert that appears at once would
  // shift the button
  const [failure] = useDebouncedValue(
    useRunnerState((state) => unsavedAnswersText(state, deps)),
    500,
  );
  const [wait] = useDebouncedValue(useRunnerState(unconfirmedAnswersText), 500);
  const [canUnlock] = useDebouncedValue(useRunnerState(shouldOfferVaultUnlock), 500);
  // if the vault stays locked, the alert stays, too
  const unlock = () => void deps.openVault('unlock').catch(() => {});
  const [alert, height] = useElementHeight();
  if (!failure && !wait) return null;

  const aboveFooter = footerHeight + 12;
  return (
    <>
      {/* keeps a focused field above the alert, not behind it */}
      <GlobalStyles
        styles={{
          html: {
            scrollPaddingBottom: aboveFooter + height + 8,
            [LOW_WINDOW]: { scrollPaddingBottom: height + 16 },
          },
        }}
      />
      <Alert
        ref={alert}
        severity={failure ? 'error' : 'info'}
        sx={{
          position: 'sticky',
          bottom: { xs: aboveFooter, sm: deps.isInAndroidApp ? aboveFooter : 16 },
          // in low windows the footer isn't sticky
          [LOW_WINDOW]: {
            bottom: 8,
            '& .MuiAlert-icon': { display: 'none' },
            '& .MuiAlert-message': { paddingBlock: 0 },
          },
          zIndex: 1,
          maxHeight: MAX_HEIGHT,
          boxShadow: 3,
          '& .MuiAlert-message': { display: 'flex', flexDirection: 'column', gap: 1 },
        }}
      >
        <Box sx={{ overflowY: 'auto' }}>{[failure, wait].filter(Boolean).join(' ')}</Box>
        {canUnlock && (
          <Button
            color="inherit"
            variant="outlined"
            onClick={unlock}
            sx={{ flexShrink: 0, alignSelf: 'start' }}
          >
            Desbloquear dados locais
          </Button>
        )}
      </Alert>
    </>
  );
}
