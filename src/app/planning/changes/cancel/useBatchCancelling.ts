import { useState } from 'react';
import type { ExecutionSummary } from '../../../../form/executionRecords';
import { formatExecutionNumber } from '../../../../text/executionNumbers';
import { useRowSelection } from '../../../core/grid/table/useRowSelection';
import { isCancelable } from '../../planningRights';
import type { PlanningWords } from '../../planningWords';
import type { BatchCancelResult } from './batchCancel';

type Step = 'choosing' | 'confirming' | null;

/** Choosing executions page by page, telling why, and hearing what became of them. */
export function useBatchCancelling({ agreeing, execution, executions, thisExecution }: PlanningWords) {
  const [step, setStep] = useState<Step>(null);
  const [isAnswerLost, setIsAnswerLost] = useState(false);
  const [result, setResult] = useState<BatchCancelResult | null>(null);
  const refusal = `${thisExecution} não pode ser ${agreeing('cancelada', 'cancelado')} (somente Pendente ou Em andamento)`;
  const selection = useRowSelection<ExecutionSummary>({
    idOf: ({ id }) => id,
    labelOf: ({ numero_execucao }) => `Selecionar ${execution} ${formatExecutionNumber(numero_execucao)}`,
    pageLabel: `Selecionar ${agreeing('todas as', 'todos os')} ${executions} canceláveis da página`,
    refusalOf: (row) => (isCancelable(row) ? null : refusal),
  });

  function leave() {
    selection.clear();
    setIsAnswerLost(false);
    setStep(null);
  }

  return {
    /** Absent while nobody chooses. */
    selection: step ? selection : undefined,
    choose() {
      selection.clear();
      setStep('choosing');
    },
    leave,
    isConfirming: step === 'confirming',
    confirm: () => setStep('confirming'),
    goOnChoosing: () => setStep('choosing'),
    /** Kept while people choose: they look into the list, and try again. */
    isAnswerLost,
    noteLostAnswer: () => setIsAnswerLost(true),
    result,
    finish(answer: BatchCancelResult) {
      leave();
      setResult(answer);
    },
    closeResult: () => setResult(null),
  };
}

export type BatchCancelling = ReturnType<typeof useBatchCancelling>;
