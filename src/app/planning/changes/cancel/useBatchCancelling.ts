import { useState } from 'react';
import type { ExecutionSummary } from '../../../../form/records/executionRecords';
import { formatExecutionNumber } from '../../../../text/executionNumbers';
import { inflect, phrase } from '../../../../text/words/agreement';
import { useRowSelection } from '../../../core/grid/table/useRowSelection';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { isExecutionCancelable } from '../../planningRights';

type Step = 'choosing' | 'confirming' | null;

/** Selects executions on all pages of the list, then asks to confirm their cancellation. */
export function useBatchCancelling({ execution, executions }: PortalWords) {
  const [step, setStep] = useState<Step>(null);
  const [isResponseLost, setIsResponseLost] = useState(false);
  const refusal = `${phrase('Esta', execution)} não pode ser ${inflect('cancelada', execution)} (somente Pendente ou Em andamento)`;
  const selection = useRowSelection<ExecutionSummary>({
    labelOf: ({ numero_execucao }) => `Selecionar ${execution} ${formatExecutionNumber(numero_execucao)}`,
    pageLabel: `Selecionar ${phrase('todas as', executions)} canceláveis da página`,
    pageHint: (isWhole) =>
      `${isWhole ? 'Desmarcar' : 'Selecionar'} ${inflect('todas', execution)} canceláveis da página`,
    emptyPageText: `${phrase('Nenhuma', execution)} cancelável nesta página`,
    refusalOf: (row) => (isExecutionCancelable(row) ? null : refusal),
  });

  function endSelection() {
    selection.clear();
    setIsResponseLost(false);
    setStep(null);
  }

  return {
    /** Undefined unless the planner is selecting executions. */
    selection: step ? selection : undefined,
    chosen: selection.rows,
    startSelection() {
      selection.clear();
      setStep('choosing');
    },
    endSelection,
    /** Deselects only the given executions, as the planner may have selected others since the request. */
    deselect: selection.deselect,
    isConfirming: step === 'confirming',
    confirm: () => setStep('confirming'),
    returnToSelection: () => setStep('choosing'),
    /** Whether the last request got no response, so that its executions may already be cancelled. */
    isResponseLost,
    markResponseLost: () => setIsResponseLost(true),
  };
}

export type BatchCancelling = ReturnType<typeof useBatchCancelling>;
