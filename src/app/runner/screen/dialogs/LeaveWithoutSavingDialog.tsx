import { ConfirmDialog } from '../../../core/widgets/dialogs/ConfirmDialog';
import { hasUnsavedWork } from '../../state/runnerFacts';
import { useRunnerContext, useRunnerState } from '../runnerContext';

/**
 * Lets the worker leave without saving: some answers can never be saved, as when a planner has cancelled the execution.
 */
export function LeaveWithoutSavingDialog() {
  const { pages } = useRunnerContext().runner;
  const refusal = useRunnerState((state) => state.leaveRefusal);
  // everything may get saved while the dialog is open
  const isSaved = useRunnerState((state) => state.leaveRefusal !== null && !hasUnsavedWork(state));
  return (
    <ConfirmDialog
      open={refusal !== null}
      title={isSaved ? 'Tudo foi salvo' : 'Sair sem salvar?'}
      message={isSaved ? 'As respostas foram salvas agora. Você já pode sair.' : refusal}
      cancelText="Continuar preenchendo"
      confirmText={isSaved ? 'Sair' : 'Sair sem salvar'}
      confirmColor={isSaved ? 'primary' : 'error'}
      onCancel={() => pages.cancelLeavingForm()}
      onConfirm={() => pages.leaveWithoutSaving()}
    />
  );
}
