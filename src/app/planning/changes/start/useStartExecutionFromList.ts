import type { ExecutionSummary } from '../../../../form/records/executionRecords';
import { useStartExecution } from '../../../core/executions/useStartExecution';
import { UpdateRequiredError } from '../../../core/update/updateGate';
import { showFailure } from '../../../core/widgets/notices/notice';

/** Starts an execution from the list and opens the runner. Only one can be started at a time. */
export function useStartExecutionFromList(openRunner: (id: string) => void) {
  return useStartExecution<ExecutionSummary>({
    onStarted: ({ id }) => openRunner(id),
    onFailure(failure) {
      // the update dialog already explains this error
      if (!(failure instanceof UpdateRequiredError)) showFailure(failure);
    },
  });
}
