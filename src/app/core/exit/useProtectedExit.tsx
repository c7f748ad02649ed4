import { useEffect, useEffectEvent, useId, useRef, useState } from 'react';
import { useAuth } from '../session/authContext';
import { hasSwitchedPortal } from '../session/hasSwitchedPortal';
import { ConfirmDialog } from '../widgets/dialogs/ConfirmDialog';
import { useIsTakingLong } from '../widgets/loading/useCancellableWork';
import { SERVER_STALLED_TEXT, showWarningNotice } from '../widgets/notices/notice';
import { type Navigation, useProtectedExitCoordinator } from './ProtectedExit';

/** Milliseconds that a save may take before the user is asked whether to leave without waiting. Most end sooner. */
const SAVE_GRACE_MS = 1000;

interface ProtectedExitOptions {
  /** Whether the screen holds unsaved edits. */
  enabled: boolean;
  /**
   * Whether the edits are being saved. If that takes long, the user may leave, and is told that the edits may be saved
   * anyway.
   */
  isSending?: boolean;
  title?: string;
  description?: string;
  /** Replaces the default dialog, for screens that ask the user in another way. */
  onRequest?: (navigation: Navigation) => void;
}

/** Asks the user before a navigation discards the unsaved edits of a screen. */
export function useProtectedExit({
  enabled,
  isSending = false,
  title = 'Descartar alterações?',
  description = 'Existem dados não salvos. Deseja sair e descartar as alterações?',
  onRequest,
}: ProtectedExitOptions) {
  const { registerGuard } = useProtectedExitCoordinator();
  const guardKey = useId();
  const bypassing = useRef(false);
  const [pending, setPending] = useState<{ navigation: Navigation } | null>(null);

  function requestExit(navigation: Navigation) {
    if (!enabled || bypassing.current) navigation();
    else if (onRequest) onRequest(navigation);
    else setPending((waiting) => waiting ?? { navigation });
  }

  /** Runs a navigation without asking the user, such as the one after a save. */
  function bypassAndRun<Result>(work: () => Result): Result {
    // ends the bypass one task later: `work` may start a navigation at its very end, which must not ask either
    const endBypass = () => {
      setTimeout(() => {
        bypassing.current = false;
      });
    };
    bypassing.current = true;
    try {
      const result = work();
      Promise.resolve(result).then(endBypass, endBypass);
      return result;
    } catch (failure) {
      bypassing.current = false;
      throw failure;
    }
  }

  function discard() {
    setPending(null);
    if (pending) bypassAndRun(pending.navigation);
  }

  // if the edits are saved while the dialog is open, leaves the screen without waiting for the user's answer
  const leaveScreen = useEffectEvent(discard);
  useEffect(() => {
    if (pending && !enabled) leaveScreen();
  }, [pending, enabled]);

  // an effect event, so that the guard stays registered: a new registration at each render would change the order of
  // the guards
  const guard = useEffectEvent(requestExit);
  useEffect(() => {
    if (!enabled) return;
    return registerGuard(
      guardKey,
      (navigation) => guard(navigation),
      () => bypassing.current,
    );
  }, [enabled, guardKey, registerGuard]);

  // a change of Portal closes the screen without asking if it was made in another tab, or had begun before the edits:
  // the user gets a warning instead
  const user = useAuth().session?.user;
  const warnAboutLostEdits = useEffectEvent(() => {
    if (enabled && !onRequest && !bypassing.current && hasSwitchedPortal(user))
      runWhenTabVisible(warnOfEditsLostByPortalChange);
  });
  useEffect(() => () => warnAboutLostEdits(), []);

  const isLate = useIsTakingLong(pending !== null && isSending, SAVE_GRACE_MS);
  const dialogTexts = isSending
    ? { title: 'Sair sem aguardar?', message: SERVER_STALLED_TEXT, confirmText: 'Não aguardar' }
    : { title, message: description, confirmText: 'Descartar' };
  const dialog = (
    <ConfirmDialog
      open={pending !== null && (isLate || !isSending)}
      {...dialogTexts}
      cancelText="Continuar editando"
      onCancel={() => setPending(null)}
      onConfirm={discard}
    />
  );

  return { bypassAndRun, dialog, requestExit };
}

const warnOfEditsLostByPortalChange = () =>
  showWarningNotice('O Portal foi trocado. O que você editava aqui pode não ter sido salvo.');

/** Waits until the user returns to this tab: in a hidden tab, the message would disappear unread. */
function runWhenTabVisible(tell: () => void): void {
  if (document.visibilityState === 'visible') tell();
  else document.addEventListener('visibilitychange', tell, { once: true });
}
