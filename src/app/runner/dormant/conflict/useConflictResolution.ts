/*
 * Drives the conflict dialog of one execution. It reads the conflict into the reducer state, then
 * runs the worker's actions through the reconciliation service, which is loaded on demand. The
 * choices in the state become decisions when an action sends or stores them. After an action the
 * conflict is read again, so the dialog shows what is stored now.
 */
import { useEffect, useReducer } from 'react';
import { loadReconciliationService } from '../../../../offline/dormant/conflictResolution';
import type { Reconciliation } from '../../../../offline/dormant/reconciliation/reconciliation';
import type { OfflineIdentity } from '../../../../offline/vault/offlineAvailability';
import { buildReconciliationDecisions } from './conflictControls';
import { type ConflictAction, conflictDialogReducer, INITIAL_CONFLICT_STATE } from './conflictReducer';

interface ConflictOptions {
  identity: OfflineIdentity;
  executionId: string;
  /** Called once the server has applied the reconciliation and finished the execution. */
  onResolved: () => void;
}

/** The server's response to an action; null if the action failed or sent nothing. */
type Outcome = { finalized: boolean } | null;

export function useConflictResolution({ identity, executionId, onResolved }: ConflictOptions) {
  const [state, dispatch] = useReducer(conflictDialogReducer, INITIAL_CONFLICT_STATE);
  const { view, choices } = state;

  // `isMounted` belongs to one run of the effect, so a slow read for a previous execution can't
  // replace the view of the current one. A new `identity` object also starts another read.
  useEffect(() => {
    let isMounted = true;
    loadReconciliationService()
      .then((resolution) => resolution.readConflictResolutionView(identity, executionId))
      .then(
        (read) => isMounted && dispatch({ type: 'viewRead', view: read }),
        () => isMounted && dispatch({ type: 'readingFailed' }),
      );
    return () => {
      isMounted = false;
    };
  }, [identity, executionId]);

  async function run(action: ConflictAction): Promise<void> {
    dispatch({ type: 'actionBegun', action });
    // ignores failures, as the view that is read next explains them
    const outcome = await actions[action]().catch(() => null);
    // Runs after a failed action too. The choices survive this read unless `analysed` has cleared
    // them, in which case the stored decisions take their place.
    await loadReconciliationService()
      .then((resolution) => resolution.readConflictResolutionView(identity, executionId))
      .then(
        (read) => dispatch({ type: 'viewRead', view: read }),
        () => dispatch({ type: 'readingFailed' }),
      );
    dispatch({ type: 'actionEnded' });
    // A failed action, a stored decision or an analysis with open questions gives null, so the
    // dialog stays open.
    if (outcome?.finalized) onResolved();
  }

  const decisions = () => buildReconciliationDecisions(view ?? { divergentQuestions: [] }, choices);
  // `finish: true` comes after the spread, so the options can't switch it off.
  const apply = async (options: Parameters<Reconciliation['applyReconciliation']>[2]) =>
    (await loadReconciliationService()).applyReconciliation(identity, executionId, {
      ...options,
      finish: true,
    });

  const actions: Record<ConflictAction, () => Promise<Outcome>> = {
    async analyse() {
      const plan = await (await loadReconciliationService()).analyzeConflict(identity, executionId);
      dispatch({ type: 'analysed' });
      // With a `divergent_count` of 0 and `can_finish` true, the analysis goes straight on to
      // apply. With 1 divergent question it returns null, and the worker decides first. `view` is
      // still the one from before the analysis.
      const hasNothingToDecide = plan.divergent_count === 0 && plan.capabilities.can_finish;
      return hasNothingToDecide && !view?.fifoBlocked ? apply({}) : null;
    },
    replay: async () =>
      (await loadReconciliationService()).resendUnansweredReconciliation(identity, executionId),
    conclude: () => apply({}),
    apply: async () => apply({ decisions: decisions() }),
    // Handles its own failure because `run` discards errors, and the worker must learn that
    // nothing was stored.
    async stage() {
      try {
        await (await loadReconciliationService()).storeDecisionsForLater(identity, executionId, decisions());
      } catch {
        dispatch({ type: 'stagingFailed' });
      }
      return null;
    },
  };
  return { state, dispatch, run };
}
