import { useEffect, useSyncExternalStore } from 'react';
import { usePortalWords } from '../../vocabulary/usePortalWords';
import { ConfirmDialog } from '../../widgets/dialogs/ConfirmDialog';
import { leftBehindText } from './leftBehindText';
import { leavingQuestion } from './mayLeave';

/** Lists work that hasn't been sent and asks whether to leave anyway. */
export function LeavingDialog() {
  const { isOpen, work, decide } = useSyncExternalStore(leavingQuestion.subscribe, leavingQuestion.get);
  const words = usePortalWords();
  // answers "no" if the session ends while the dialog is open
  useEffect(() => () => leavingQuestion.get().decide(false), []);
  return (
    <ConfirmDialog
      open={isOpen}
      title="Sair sem enviar?"
      message={`Falta enviar: ${leftBehindText(work, words)}. Tudo fica guardado neste aparelho, mas só será enviado quando você entrar aqui de novo, neste Portal e com conexão.`}
      cancelText="Ficar"
      confirmText="Sair sem enviar"
      onCancel={() => decide(false)}
      onConfirm={() => decide(true)}
    />
  );
}
