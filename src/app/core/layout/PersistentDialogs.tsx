import { Fragment, type ReactElement, type ReactNode, useEffect, useSyncExternalStore } from 'react';
import { useAuth } from '../session/authContext';

let openDialogs: readonly ReactElement[] = [];
const listeners = new Set<() => void>();

function setOpenDialogs(dialogs: readonly ReactElement[]): void {
  openDialogs = dialogs;
  for (const listener of listeners) listener();
}

function subscribeToDialogs(listener: () => void) {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

let count = 0;

/**
 * Opens a dialog that stays until the user closes it, for information that can't be shown again. A dialog of the screen
 * would disappear when another tab changes the Portal.
 */
export function openPersistentDialog(draw: (close: () => void) => ReactNode): void {
  const close = () => setOpenDialogs(openDialogs.filter((other) => other !== dialog));
  count += 1;
  const dialog = <Fragment key={count}>{draw(close)}</Fragment>;
  setOpenDialogs([...openDialogs, dialog]);
}

/** Renders the dialogs outside of all screens, so that they stay when the screen changes. */
export function PersistentDialogs() {
  const userId = useAuth().session?.user.id;
  const dialogs = useSyncExternalStore(subscribeToDialogs, () => openDialogs);
  // closes all dialogs when the user changes, as they are only for the former user
  // biome-ignore lint/correctness/useExhaustiveDependencies: must run when the user changes
  useEffect(() => () => setOpenDialogs([]), [userId]);
  return dialogs;
}
