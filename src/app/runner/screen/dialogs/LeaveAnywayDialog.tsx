import { ConfirmDialog } from '../../../core/widgets/dialogs/ConfirmDialog';
import { useRunner, useRunnerState } from '../runnerContext';

/** Some answers can never be saved, as when the office has cancelled the execution: nobody is kept here for them. */
export function LeaveAnywayDialog() {
  const { pages } = useRunner().runner;
  const refusal = useRunnerState((state) => state.leaveRefusal);
  return (
    <ConfirmDialog
      open={refusal !== null}
      title="Sair sem salvar?"
      message={refusal}
      cancelText="Continuar preenchendo"
      confirmText="Sair sem salvar"
      onCancel={() => pages.stay()}
      onConfirm={() => pages.leaveAnyway()}
    />
  );
}
