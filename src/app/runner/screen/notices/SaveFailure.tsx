import { Alert, Box, Button, GlobalStyles } from '@mui/material';
import { LOW_WINDOW } from '../../../core/theme';
import { useDebouncedValue } from '../../../core/widgets/useDebouncedValue';
import { useElementHeight } from '../../../core/widgets/useElementHeight';
import { useRunner, useRunnerState } from '../runnerContext';
import { isUnlockWanted, unconfirmedNotice, unsavedNotice } from './unsavedNotice';

/** However long the text, and however little an open keyboard leaves: most of it is for the field being typed in. */
const MOST = 'clamp(120px, 30dvh, 200px)';

/** Says what isn't saved, or not known to be, in view wherever one is writing. */
export function SaveFailure({ footerHeight }: { footerHeight: number }) {
  const { deps } = useRunner().runner;
  // whoever presses something leaves a field, which saves it: nothing may move before the press is over
  const [failure] = useDebouncedValue(
    useRunnerState((state) => unsavedNotice(state, deps)),
    500,
  );
  const [wait] = useDebouncedValue(useRunnerState(unconfirmedNotice), 500);
  const [canUnlock] = useDebouncedValue(useRunnerState(isUnlockWanted), 500);
  // refused once more, it says the same
  const unlock = () => void deps.openVault('unlock').catch(() => {});
  const [alert, height] = useElementHeight();
  if (!failure && !wait) return null;

  const aboveFooter = footerHeight + 12;
  return (
    <>
      {/* the field that it speaks of comes into view above it, not behind it */}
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
          // there, the way on stands at the end of the page
          [LOW_WINDOW]: {
            bottom: 8,
            '& .MuiAlert-icon': { display: 'none' },
            '& .MuiAlert-message': { paddingBlock: 0 },
          },
          zIndex: 1,
          maxHeight: MOST,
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
