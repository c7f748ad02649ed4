/*
 * Shows the bar below the page, with a button back and one that leads on. `RunnerFooter` offers
 * the next page until the last one, where `FinishButton` takes over and decides between returning
 * to the routine, opening questions that appeared late, and finishing. What is running, awaited or
 * blocked is read from the store, so the buttons follow work that was started elsewhere. The only
 * state held here is whether the note about a blocked finish has waited long enough to be shown.
 */
import ArrowBackIcon from '@mui/icons-material/ArrowBack';
import ArrowForwardIcon from '@mui/icons-material/ArrowForward';
import CheckIcon from '@mui/icons-material/Check';
import { Box, Button, Typography } from '@mui/material';
import { type Ref, useEffect, useState } from 'react';
import { isFinishActionAvailable } from '../../../form/filling/finishAction';
import { phrase } from '../../../text/words/agreement';
import { useNetworkUnavailable } from '../../core/connection/useNetworkUnavailable';
import { LOW_WINDOW } from '../../core/theme';
import { WaitNotice } from '../../core/widgets/loading/WaitNotice';
import { getFinishBlockedReason } from '../finishing/getFinishBlockedReason';
import {
  hasAnyInput,
  hasFillingEnded,
  isBlockedByMissingStartLocation,
  isCorrectionRequested,
  isEditable,
} from '../state/runnerFacts';
import { useRunnerContext, useRunnerState } from './runnerContext';
import { useIsPageReadyForTaps } from './useIsPageReadyForTaps';

interface RunnerFooterProps {
  ref: Ref<HTMLElement>;
  /**
   * Counted from 0. On page 0 the back button is disabled in the browser, but stays usable in the
   * Android app.
   */
  pageIndex: number;
  isLast: boolean;
}

/** Buttons to turn the page or finish, always within reach of the thumb. */
export function RunnerFooter({ ref, pageIndex, isLast }: RunnerFooterProps) {
  const { runner } = useRunnerContext();
  // While this is false, `inert` keeps taps and focus from both buttons. The notice about the
  // connection lies outside that box, so waiting can still be stopped.
  const isSeen = useIsPageReadyForTaps(pageIndex);
  const { isInAndroidApp } = runner.deps;
  const isActionRunning = useRunnerState((state) => state.action !== null);
  const isLeaving = useRunnerState((state) => state.isLeaving);
  const isWaiting = useRunnerState((state) => state.awaitsConnection);
  return (
    <Box
      ref={ref}
      data-testid="runner-navigation-footer"
      sx={{
        position: { xs: 'sticky', sm: isInAndroidApp ? 'sticky' : 'static' },
        bottom: 0,
        zIndex: 'appBar',
        mt: 'auto',
        mx: { xs: -2, sm: isInAndroidApp ? -2 : 0 },
        px: 2,
        pt: 1.5,
        pb: 'max(12px, env(safe-area-inset-bottom))',
        bgcolor: 'background.paper',
        borderTop: 1,
        borderColor: 'divider',
        // not sticky while the phone's keyboard is open, as the field needs the space
        [LOW_WINDOW]: { position: 'static' },
      }}
    >
      <WaitNotice
        isWaiting={isWaiting}
        text="Aguardando a conexão para continuar. Enquanto isso, você pode seguir preenchendo."
        onStop={() => runner.actions.stopWaitingForConnection()}
      />
      <Box
        inert={!isSeen}
        sx={{
          display: 'grid',
          // keeps both buttons side by side on narrow phones, where a long label takes two lines
          gridTemplateColumns: 'max-content minmax(0, max-content)',
          justifyContent: 'space-between',
          gap: 2,
          '& button': { lineHeight: 1.3 },
        }}
      >
        <Button
          variant="outlined"
          startIcon={<ArrowBackIcon />}
          disabled={isActionRunning || isLeaving || (pageIndex === 0 && !isInAndroidApp)}
          onClick={() => runner.pages.openPreviousPage()}
        >
          Anterior
        </Button>
        {isLast ? (
          <FinishButton />
        ) : (
          <Button
            variant="contained"
            endIcon={<ArrowForwardIcon />}
            loading={isActionRunning}
            loadingPosition="end"
            onClick={() => runner.pages.openNextPage()}
          >
            Próxima seção
          </Button>
        )}
      </Box>
    </Box>
  );
}

/** Finishes the execution, or returns to the routine if there is nothing to finish. */
function FinishButton() {
  const { runner, words } = useRunnerContext();
  const { rights, isInAndroidApp, cache } = runner.deps;
  const action = useRunnerState((state) => state.action);
  const isLeaving = useRunnerState((state) => state.isLeaving);
  // The store's state alone doesn't decide this: the rights come from the runner's deps, and
  // `hasAnyInput` is told separately whether the cache holds any media from the server.
  const isOffered = useRunnerState((state) =>
    isFinishActionAvailable(state.status, rights, {
      isEditable: isEditable(state, rights),
      isFrozen: hasFillingEnded(state),
      hasInput: hasAnyInput(state, cache.serverMedia().length > 0),
    }),
  );
  const isHeldBack = useRunnerState((state) => isBlockedByMissingStartLocation(state, rights));
  const canSend = !useNetworkUnavailable();
  // Null if nothing is in the way. Otherwise the same text disables the button and explains why in
  // the note. `isHeldBack` disables the button as well, but brings no text of its own here.
  const obstacle = useRunnerState((state) =>
    getFinishBlockedReason(state, phrase('a', words.execution), { canSend }),
  );
  const isResubmission = useRunnerState(isCorrectionRequested);

  // Must stay below all the hooks, as React needs the same hooks in every render, whether or not
  // finishing is offered.
  if (!isOffered) {
    return (
      <Button
        variant="contained"
        disabled={action !== null || isLeaving}
        onClick={() => runner.pages.returnToPreviousScreen()}
      >
        Voltar para {words.Routine}
      </Button>
    );
  }
  // The Android app shows only the first word, `Reenviar` or `Finalizar`, so each label has to
  // begin with a word that makes sense alone.
  const label = isResubmission ? 'Reenviar correção' : 'Finalizar preenchimento';
  // the last answer may have revealed questions that the worker hasn't seen yet
  const continueOrFinish = () =>
    runner.pages.hasMoreQuestions() ? runner.pages.openNextPage() : runner.finishing.finishExecution();
  // The fragment adds no element of its own, so the note and the button both become items of the
  // footer's grid. That is what lets the note take a row of its own above the two buttons; inside
  // a wrapper, its `order` and `gridColumn` would have no effect on that grid.
  return (
    <>
      {obstacle && <FinishBlockedNote text={obstacle} />}
      <Button
        variant="contained"
        color="success"
        startIcon={<CheckIcon />}
        loading={action === 'finish'}
        loadingPosition="start"
        disabled={action !== null || isHeldBack || obstacle !== null}
        onClick={continueOrFinish}
      >
        {isInAndroidApp ? label.split(' ')[0] : label}
      </Button>
    </>
  );
}

/**
 * Shown above the buttons, as touch screens have no tooltips. Delayed, as an answer in flight blocks the finish only
 * briefly.
 */
function FinishBlockedNote({ text }: { text: string }) {
  const [isLasting, setIsLasting] = useState(false);
  // An obstacle that is gone after 400 ms unmounts the note and clears the timer, so nothing was
  // shown. If only the text changes, the note stays mounted and shows the new text without another
  // second of delay.
  useEffect(() => {
    const timer = setTimeout(() => setIsLasting(true), 1000);
    return () => clearTimeout(timer);
  }, []);
  return (
    isLasting && (
      <Typography
        variant="body2"
        role="status"
        // spans both columns without widening them
        sx={{ order: -1, gridColumn: '1 / -1', width: 0, minWidth: '100%' }}
      >
        {text}
      </Typography>
    )
  );
}
