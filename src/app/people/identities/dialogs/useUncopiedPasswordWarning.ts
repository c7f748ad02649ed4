import { useProtectedExit } from '../../../core/exit/useProtectedExit';
import { showWarningNotice } from '../../../core/widgets/notices/notice';

/** Warns users who leave before copying a generated password, as it is shown only once. */
export function useUncopiedPasswordWarning(isUnread: boolean): void {
  useProtectedExit({
    enabled: isUnread,
    onRequest: () => showWarningNotice('A senha temporária só aparece aqui. Copie-a antes de sair.'),
  });
}
