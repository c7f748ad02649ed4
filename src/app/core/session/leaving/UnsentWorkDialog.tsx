import { useEffect, useSyncExternalStore } from 'react';
import { usePortalWords } from '../../vocabulary/usePortalWords';
import { ConfirmDialog } from '../../widgets/dialogs/ConfirmDialog';
import { unsentWorkDialogState } from './confirmLeavingWithUnsentWork';
import { formatUnsentWork } from './formatUnsentWork';

/** Lists work that hasn't been sent and asks whether to leave anyway. */
export function UnsentWorkDialog() {
  const { isOpen, work, decide } = useSyncExternalStore(
    unsentWorkDialogState.subscribeToUnsentWorkDialog,
    unsentWorkDialogState.get,
  );
  const words = usePortalWords();
  // counts as "stay" if the session ends while the dialog is open
  useEffect(() => () => unsentWorkDialogState.get().decide(false), []);
  return (
    <ConfirmDialog
      open={isOpen}
      title="Sair sem enviar?"
      message={`Falta enviar: ${formatUnsentWork(work, words)}. Tudo fica guardado neste aparelho, mas só será enviado quando você entrar aqui de novo, neste Portal e com conexão.`}
      cancelText="Ficar"
      confirmText="Sair sem enviar"
      onCancel={() => decide(false)}
      onConfirm={() => decide(true)}
    />
  );
}
