import { useEffect, useEffectEvent, useId, useRef, useState } from 'react';
import { useAuth } from '../session/authContext';
import { hasSwitchedPortal } from '../session/hasSwitchedPortal';
import { ConfirmDialog } from '../widgets/dialogs/ConfirmDialog';
import { useTakesLong } from '../widgets/loading/usePatience';
import { STILL_SILENT, showWarningNotice } from '../widgets/notices/notice';
import { type Navigation, useProtectedExitCoordinator } from './ProtectedExit';

/** In milliseconds. Most saves have ended by then, and the way is free. */
const A_MOMENT = 1000;

interface ProtectedExitOptions {
  /** The screen holds unsaved edits. */
  enabled: boolean;
  /** They have been sent, and may be saved also when nobody waits for that: people are told so, if it takes a while. */
  isSending?: boolean;
  title?: string;
  description?: string;
  /** The screen's own way of asking, in place of the dialog. */
  onRequest?: (navigation: Navigation) => void;
}

/** Keeps a screen's unsaved edits from being lost: nothing leaves the screen before the person agrees. */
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

  /** For moves of the screen's own that need no question, such as leaving after a save. */
  function bypassAndRun<Result>(work: () => Result): Result {
    // one turn longer than the work, so that moves which it starts at its very end pass too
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

  // what was being saved when somebody wanted to leave has been saved while the question stood: it is no longer one
  const goOn = useEffectEvent(discard);
  useEffect(() => {
    if (pending && !enabled) goOn();
  }, [pending, enabled]);

  // the guard stays in its place among the others however often the screen is drawn
  const guard = useEffectEvent(requestExit);
  useEffect(() => {
    if (!enabled) return;
    return registerGuard(
      guardKey,
      (navigation) => guard(navigation),
      () => bypassing.current,
    );
  }, [enabled, guardKey, registerGuard]);

  // a change of Portal in another tab, or one begun before the edits, takes the screen away without a question
  const user = useAuth().session?.user;
  const tellOfLoss = useEffectEvent(() => {
    if (enabled && !onRequest && !bypassing.current && hasSwitchedPortal(user)) onceSeen(tellOfOtherPortal);
  });
  useEffect(() => () => tellOfLoss(), []);

  const isLate = useTakesLong(pending !== null && isSending, A_MOMENT);
  const words = isSending
    ? { title: 'Sair sem aguardar?', message: STILL_SILENT, confirmText: 'Não aguardar' }
    : { title, message: description, confirmText: 'Descartar' };
  const dialog = (
    <ConfirmDialog
      open={pending !== null && (isLate || !isSending)}
      {...words}
      cancelText="Continuar editando"
      onCancel={() => setPending(null)}
      onConfirm={discard}
    />
  );

  return { bypassAndRun, dialog, requestExit };
}

const tellOfOtherPortal = () =>
  showWarningNotice('O Portal foi trocado. O que você editava aqui pode não ter sido salvo.');

/** A message would be gone by the time people come back to this tab. */
function onceSeen(tell: () => void): void {
  if (document.visibilityState === 'visible') tell();
  else document.addEventListener('visibilitychange', tell, { once: true });
}
