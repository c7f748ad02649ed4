import { Fragment, type ReactElement, type ReactNode, useEffect, useSyncExternalStore } from 'react';
import { useAuth } from '../session/authContext';

let shown: readonly ReactElement[] = [];
const listeners = new Set<() => void>();

function show(dialogs: readonly ReactElement[]): void {
  shown = dialogs;
  for (const listener of listeners) listener();
}

function subscribe(listener: () => void) {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

let count = 0;

/**
 * Opens a dialog that stays until it is closed. For what can be read only once: the screen that asked for it goes as
 * soon as another tab changes the Portal.
 */
export function openLastingDialog(draw: (close: () => void) => ReactNode): void {
  const close = () => show(shown.filter((other) => other !== dialog));
  count += 1;
  const dialog = <Fragment key={count}>{draw(close)}</Fragment>;
  show([...shown, dialog]);
}

/** Where they live, beside all screens. */
export function LastingDialogs() {
  const reader = useAuth().session?.user.id;
  const dialogs = useSyncExternalStore(subscribe, () => shown);
  // they were opened for this person alone
  // biome-ignore lint/correctness/useExhaustiveDependencies: the next one finds none of them
  useEffect(() => () => show([]), [reader]);
  return dialogs;
}
