import type { ExecutionSummary } from '../../../../form/records/executionRecords';
import { useStartExecution } from '../../../core/executions/useStartExecution';
import { UpdateRequiredError } from '../../../core/update/updateGate';
import { showFailure } from '../../../core/widgets/notices/notice';

/** Starts one execution at a time from the list, and goes on to fill it. */
export function useExecutionStart(openRunner: (id: string) => void) {
  return useStartExecution<ExecutionSummary>({
    onStarted: ({ id }) => openRunner(id),
    onFailure(failure) {
      // the update's own prompt speaks for it
      if (!(failure instanceof UpdateRequiredError)) showFailure(failure);
    },
  });
}
