/** Decides which buttons the conflict dialog offers, and collects the user's decisions. */
import type { ConflictResolutionView } from '../../../../offline/dormant/reconciliation/conflictView';
import {
  RECONCILIATION_DECISIONS,
  type ReconciliationDecision,
} from '../../../../offline/dormant/reconciliation/records/decisions';
import { throwCoded } from '../../../../text/data/codedErrors';

/** The user's decisions, by question id. */
export type Choices = Readonly<Partial<Record<string, ReconciliationDecision['decision']>>>;

export interface ConflictControls {
  analyse: boolean;
  /** Offers to repeat a request whose response was lost. */
  replay: boolean;
  /** Offers to apply the reconciliation, as no question needs a decision. */
  conclude: boolean;
  /** Offers the choice between the two answers to each question. */
  decide: boolean;
  apply: boolean;
  /** Offers to store the decisions while an earlier execution blocks the send queue. */
  stage: boolean;
}

export type ControlFacts = Pick<
  ConflictResolutionView,
  | 'hasBaseline'
  | 'terminalImpediment'
  | 'errorCode'
  | 'reconciliationStatus'
  | 'hasPendingApply'
  | 'fifoBlocked'
  | 'hasPlan'
  | 'divergentCount'
  | 'canDecide'
  | 'canFinish'
> & { divergentQuestions: readonly { questionId: string }[] };

interface DecisionContext {
  hasReconcilePermission: boolean;
  choices: Choices;
  online: boolean;
}

const NONE: ConflictControls = {
  analyse: false,
  replay: false,
  conclude: false,
  decide: false,
  apply: false,
  stage: false,
};

/** Whether the server has applied the phone's answers without finishing the execution. */
export const isAwaitingFinishAfterReconciliation = ({
  reconciliationStatus,
  errorCode,
}: Pick<ConflictResolutionView, 'reconciliationStatus' | 'errorCode'>) =>
  reconciliationStatus === 'APPLIED_UNFINISHED' || errorCode === 'RECONCILIATION_APPLIED_UNFINISHED';

export function conflictDialogControls(
  view: ControlFacts,
  { hasReconcilePermission, choices, online }: DecisionContext,
): ConflictControls {
  const { errorCode, hasPendingApply, fifoBlocked } = view;
  const canSend = online && !fifoBlocked;
  const isAlreadyApplied = errorCode === 'RECONCILIATION_PACKAGE_ALREADY_APPLIED';
  if (!view.hasBaseline || view.terminalImpediment) return NONE;
  if (isAlreadyApplied || isAwaitingFinishAfterReconciliation(view)) {
    return { ...NONE, replay: isAlreadyApplied && hasPendingApply && canSend };
  }
  if (hasPendingApply) return { ...NONE, replay: canSend };
  if (!view.hasPlan || errorCode === 'RECONCILIATION_PLAN_STALE') return { ...NONE, analyse: online };
  if (view.divergentCount === 0) return { ...NONE, analyse: online, conclude: canSend && view.canFinish };

  const decide = view.canDecide && hasReconcilePermission;
  const isDecided = decide && isEveryQuestionDecided(view, choices);
  return {
    ...NONE,
    analyse: online,
    decide,
    apply: isDecided && canSend && view.canFinish,
    stage: isDecided && fifoBlocked,
  };
}

const isEveryQuestionDecided = ({ divergentQuestions, divergentCount }: ControlFacts, choices: Choices) =>
  divergentQuestions.length === divergentCount &&
  divergentQuestions.every(({ questionId }) => choices[questionId]);

export function buildReconciliationDecisions(
  { divergentQuestions }: Pick<ControlFacts, 'divergentQuestions'>,
  choices: Choices,
): ReconciliationDecision[] {
  return divergentQuestions.map(({ questionId }) => {
    const decision = RECONCILIATION_DECISIONS.find((known) => known === choices[questionId]);
    return decision ? { question_id: questionId, decision } : throwCoded('RECONCILIATION_RESPONSE_DIVERGENT');
  });
}
