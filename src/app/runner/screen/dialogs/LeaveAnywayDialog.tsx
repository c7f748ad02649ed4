import { ConfirmDialog } from '../../../core/widgets/dialogs/ConfirmDialog';
import { hasUnsavedWork } from '../../state/runnerFacts';
import { useRunner, useRunnerState } from '../runnerContext';

/** Some answers can never be saved, as when the office has cancelled the execution: nobody is kept here for them. */
export function LeaveAnywayDialog() {
  const { pages } = useRunner().runner;
  const refusal = useRunnerState((state) => state.leaveRefusal);
  // the line may return while somebody reads this
  const isSaved = useRunnerState((state) => state.leaveRefusal !== null && !hasUnsavedWork(state));
  return (
    <ConfirmDialog
      open={refusal !== null}
      title={isSaved ? 'Tudo foi salvo' : 'Sair sem salvar?'}
      message={isSaved ? 'As respostas foram salvas agora. Você já pode sair.' : refusal}
      cancelText="Continuar preenchendo"
      confirmText={isSaved ? 'Sair' : 'Sair sem salvar'}
      confirmColor={isSaved ? 'primary' : 'error'}
      onCancel={() => pages.stay()}
      onConfirm={() => pages.leaveAnyway()}
    />
  );
}
