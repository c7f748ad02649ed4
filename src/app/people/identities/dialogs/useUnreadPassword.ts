import { useProtectedExit } from '../../../core/exit/useProtectedExit';
import { showWarningNotice } from '../../../core/widgets/notices/notice';

/** Whoever went away now would leave somebody with a password that nobody knows. */
export function useUnreadPassword(isOnItsWay: boolean): void {
  useProtectedExit({
    enabled: isOnItsWay,
    onRequest: () => showWarningNotice('A senha temporária só aparece aqui. Copie-a antes de sair.'),
  });
}
