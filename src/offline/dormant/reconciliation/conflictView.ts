/** Data for the dialog that resolves a conflict: what prevents a solution, and the answers to choose from. */
import { formatAnswer } from '../../../form/answerTexts';
import { canonicalId } from '../../../form/formItems';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { AnswerCell } from '../../../form/records/uploadRecords';
import { filterConflictingAnswers, type PlanRow } from './records/plan';
import type { ConflictReading } from './store/reading';
import { isUnreconcilableCode } from './unreconcilable';

/**
 * Derived from the function, so a member added to its result is part of the type at once.
 */
export type ConflictResolutionView = ReturnType<typeof buildConflictDialogContent>;

export function buildConflictDialogContent(reading: ConflictReading) {
  const { head, prepared, state, plan, hasPendingApply, canDecide } = reading;
  const { id, numero_execucao, formulario_nome, alvo_nome } = prepared.structure.execution;
  // The error of the reconciliation is preferred; the one in the head serves if there is no state
  // or the state has no error.
  const errorCode = state?.last_error ?? head.error;
  // Without a plan there are no rows, so `divergentCount` is 0 as well. `hasPlan` tells this from
  // a plan without conflicts.
  const rows = plan ? filterConflictingAnswers(plan) : [];
  // One list across all sections, so positions run on: after a first section of three questions,
  // the second begins with 4.
  const shown = prepared.structure.sections.flatMap((section) => section.questions);
  return {
    executionId: id,
    executionNumber: String(numero_execucao),
    formName: formulario_nome,
    targetName: alvo_nome,
    state: head.state,
    errorCode,
    hasBaseline: state !== null,
    reconciliationStatus: state?.status ?? ('NO_BASELINE' as const),
    hasPlan: plan !== null,
    divergentCount: rows.length,
    hasPendingApply,
    canDecide,
    canFinish: plan?.capabilities.can_finish ?? true,
    /** Whether the conflict can never be resolved. */
    terminalImpediment: !state || isUnreconcilableCode(errorCode),
    fifoBlocked: reading.fifoBlockingExecutionId !== null,
    fifoPosition: reading.fifoPosition,
    fifoBlockingExecutionId: reading.fifoBlockingExecutionId,
    stagedDecisions: state?.staged_decisions ?? [],
    divergentQuestions: shown.flatMap((question, index) => {
      // The index comes from the full list, so a conflicting question keeps its place in the form
      // although those without a conflict are dropped by the empty array.
      const row = rows.find(({ question_id }) => question_id === canonicalId(question));
      return row ? [buildConflictDialogQuestion(row, question, index + 1)] : [];
    }),
    nonDivergentCount: (plan?.rows.length ?? 0) - rows.length,
  };
}

function buildConflictDialogQuestion(
  { question_id, classification, local, server }: PlanRow,
  question: FormQuestion,
  order: number,
) {
  return {
    questionId: question_id,
    /** Position among all questions of the form, from 1. */
    order,
    title: question.titulo || `Pergunta ${order}`,
    questionType: question.tipo_pergunta_codigo,
    required: question.obrigatoria === true,
    classification,
    localDisplayValue: formatConflictingAnswer(question, local),
    serverDisplayValue: formatConflictingAnswer(question, server),
    localPayload: getAnswerPayload(local),
    serverPayload: getAnswerPayload(server),
  };
}

/** Includes the remark, as the two answers may differ only in it. */
function formatConflictingAnswer(question: FormQuestion, cell: AnswerCell): string {
  if (cell.state === 'EMPTY') return 'Sem resposta (em branco)';
  // Missing parts are dropped: `Reaberto` with the remark `Às 14h` gives two lines, and a remark
  // without a value stands alone.
  return [formatAnswer(question, cell.payload), cell.payload.observacao].filter(Boolean).join('\n');
}

/**
 * Null stands for an empty answer, whose cell has no payload to offer.
 */
const getAnswerPayload = (cell: AnswerCell) => (cell.state === 'VALUE' ? cell.payload : null);
