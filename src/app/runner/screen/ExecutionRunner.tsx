/*
 * Opens one execution and keeps a single runner for it as long as the component is mounted. Later
 * props don't build a new runner: effects dispatch them to its store, and the components below
 * read the store through the context. `RunnerScreen` lays out header, page and dialogs, and holds
 * only whether the cancel dialog is open. The start position is checked again whenever the right
 * to edit, a requested correction or the save strategy changes.
 */
import { Box, Stack } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { memo, useEffect, useMemo, useState } from 'react';
import { useSearchParams } from 'react-router';
import type { LocalExecutionView } from '../../../offline/localFirst/runner/displayedExecution';
import type { OfflineAvailability } from '../../../offline/runnerReadiness/unavailableReason';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { executionReviewQuery } from '../../core/executions/executionReviewQuery';
import { useProtectedExitCoordinator } from '../../core/exit/ProtectedExit';
import { GeolocationRequirementDialog } from '../../core/location/requirement/GeolocationRequirementDialog';
import { useOnReturnToPage } from '../../core/presence/useOnReturnToPage';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { useRestoreFocusAfterWork } from '../../core/widgets/focus/restoreFocus';
import { hideOutdatedNotice } from '../../core/widgets/notices/notice';
import { registerSaveBeforeNavigation } from '../leaving/registerSaveBeforeNavigation';
import { getInitialPageIndex } from '../leaving/rememberedPage';
import { openExecutionRunner } from '../opened/openExecutionRunner';
import { type OpenedExecution, saveStrategyOf } from '../opened/openedExecution';
import { subscribeToPhoneEvents } from '../opened/subscribeToPhoneEvents';
import type { PhonePreparation } from '../route/phonePreparation';
import { startAnswerRecovery } from '../saving/answerRecovery';
import { DeferredState } from '../state/DeferredState';
import { isCorrectionRequested, isEditable } from '../state/runnerFacts';
import { CancelExecutionDialog } from './dialogs/CancelExecutionDialog';
import { FinishProgressDialog } from './dialogs/FinishProgressDialog';
import { LeaveWithoutSavingDialog } from './dialogs/LeaveWithoutSavingDialog';
import { ScheduleNextExecutionsDialog } from './dialogs/ScheduleNextExecutionsDialog';
import { UnsentFinishOrCancelAlert } from './notices/UnsentFinishOrCancelAlert';
import { RunnerPage } from './page/RunnerPage';
import { RunnerHeader } from './RunnerHeader';
import { RunnerContext, useRunnerContext, useRunnerState } from './runnerContext';
import { useRunnerDeps } from './useRunnerDeps';

interface ExecutionRunnerProps {
  opened: OpenedExecution;
  identity: OfflineIdentity | null;
  /** The execution's state on the phone; null if it isn't stored there. */
  localView: LocalExecutionView | null;
  /** Whether the execution can be filled without a connection. */
  availability: OfflineAvailability | null;
  prefersPhone: boolean;
  returnTo: string;
  words: PortalWords;
  bringUpToDate: () => Promise<unknown>;
  preparation: PhonePreparation;
}

/**
 * The props are compared shallowly, so a parent that renders again with the same objects causes no
 * work here. A fresh but equal `opened` does count as a change and is dispatched again.
 */
export const ExecutionRunner = memo(function ExecutionRunner(props: ExecutionRunnerProps) {
  const { opened, localView, availability, words } = props;
  const [parameters] = useSearchParams();
  const { id } = opened.execution;
  const deps = useRunnerDeps({ ...props, executionId: id });
  // The initializer runs on the first render only. The `pagina` parameter therefore decides just
  // the page shown at opening, and turning pages later doesn't go through here.
  const [runner] = useState(() =>
    openExecutionRunner(opened, deps, getInitialPageIndex(id, parameters.get('pagina'))),
  );
  // Built from the runner above, so it must come after it, and kept in state so that both live
  // equally long.
  const [deferred] = useState(() => new DeferredState(runner.shown));
  const { store } = runner;
  const exits = useProtectedExitCoordinator();

  // hides notices about an earlier execution, which would cover the back button
  useEffect(hideOutdatedNotice, []);
  // Effects run in the order written, so on mounting the store gets the execution, the local view
  // and the availability before the subscriptions below begin. Each is dispatched again only when
  // its own prop changes.
  useEffect(() => store.dispatch({ type: 'executionRead', ...opened }), [store, opened]);
  useEffect(() => store.dispatch({ type: 'localViewRead', view: localView }), [store, localView]);
  useEffect(() => store.dispatch({ type: 'availabilityChanged', availability }), [store, availability]);
  // Whatever this function and the two below it return is used by React as the cleanup, so each
  // must return either a function that ends its work or nothing.
  useEffect(() => subscribeToPhoneEvents(runner), [runner]);
  useEffect(() => startAnswerRecovery(runner), [runner]);
  useEffect(() => registerSaveBeforeNavigation(runner, exits), [runner, exits]);
  // The effect does nothing by itself; only its cleanup matters, which runs when the runner is
  // closed. It stands last so that the cleanups of the effects above run before it.
  useEffect(() => () => runner.finishing.onRunnerClosed(), [runner]);

  // A new object on each render would make every reader of the context render again, even with the
  // same runner.
  const open = useMemo(() => ({ runner, deferred, words }), [runner, deferred, words]);
  return (
    <RunnerContext value={open}>
      <RunnerScreen />
    </RunnerContext>
  );
});

function RunnerScreen() {
  const { runner } = useRunnerContext();
  const { executionId, isInAndroidApp } = runner.deps;
  const [isCancelling, setIsCancelling] = useState(false);
  const positions = useRunnerState((state) => state.positions);
  useStartPositionCheck();
  // Leaving counts as work too, although `action` may be null meanwhile.
  const isBusy = useRunnerState(({ action, isLeaving }) => action !== null || isLeaving);
  useRestoreFocusAfterWork(isBusy);
  const isSentBack = useRunnerState(isCorrectionRequested);
  // Without a requested correction nothing is fetched. `review.data` is then undefined unless an
  // earlier review is still cached, and the page gets null for it.
  const review = useQuery({
    ...executionReviewQuery(executionId),
    enabled: isSentBack,
    // the reviewer may have added remarks since the review was cached
    staleTime: 0,
  });

  return (
    <>
      <Box
        sx={isInAndroidApp ? { display: 'flex', flexDirection: 'column', minHeight: '100dvh' } : undefined}
      >
        <RunnerHeader onCancel={() => setIsCancelling(true)} />
        <Stack
          spacing={2}
          useFlexGap
          sx={isInAndroidApp ? { flex: 1, px: 2, '& > .MuiAlert-root:first-of-type': { mt: 2 } } : undefined}
        >
          <UnsentFinishOrCancelAlert onCancel={() => setIsCancelling(true)} />
          <RunnerPage review={review.data ?? null} reviewFailure={review.error} />
        </Stack>
      </Box>
      <CancelExecutionDialog open={isCancelling} onClose={() => setIsCancelling(false)} />
      <ScheduleNextExecutionsDialog />
      <GeolocationRequirementDialog
        block={positions.block}
        onClose={() => runner.store.dispatch({ type: 'positionDialogClosed' })}
        onRevalidate={runner.revalidatePosition}
      />
      <FinishProgressDialog />
      <LeaveWithoutSavingDialog />
    </>
  );
}

/** Restarts the check of the start position whenever its conditions change. */
function useStartPositionCheck() {
  const { runner } = useRunnerContext();
  const { rights } = runner.deps;
  const canEdit = useRunnerState((state) => isEditable(state, rights));
  const isSentBack = useRunnerState(isCorrectionRequested);
  const strategyName = useRunnerState((state) => saveStrategyOf(state.execution));
  // One text stands for all three conditions, so a change of any of them restarts the effect:
  // losing the right to edit turns a text that begins with `true false` into one that begins with
  // `false false`. The text is never empty, as it contains the spaces.
  const dependence = `${canEdit} ${isSentBack} ${strategyName}`;
  // What `beginStartPositionCheck` returns becomes the cleanup, which React runs before the next
  // check begins and on unmounting.
  useEffect(() => (dependence ? runner.gate.beginStartPositionCheck() : undefined), [runner, dependence]);

  // not while the location dialog is open, as that checks by itself
  const isDialogOpen = useRunnerState(({ positions }) => positions.block !== null);
  useOnReturnToPage(() => void runner.resumeAfterReturn(), !isDialogOpen);
}
