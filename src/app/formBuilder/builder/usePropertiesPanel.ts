import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useProtectedExit } from '../../core/exit/useProtectedExit';
import { type BuilderItem, isSameItem } from './builderItems';

interface ShownProperties {
  item: BuilderItem | null;
  /** Whether the panel is open on narrow windows, where it is a drawer over the form. */
  isOpen: boolean;
  /** React key of the panel's content. Increasing it discards the unsaved edits. */
  edition: number;
}

/** Holds which item's properties are shown, and whether they have unsaved edits. */
export function usePropertiesPanel(formId: string, isBusy: boolean) {
  const [shown, setShown] = useState<ShownProperties>({
    item: { kind: 'form', id: formId },
    isOpen: false,
    edition: 0,
  });
  /** Panels with unsaved edits, each with whether these are already being saved. */
  const edited = useRef(new Map<string, boolean>());
  const [isDirty, setIsDirty] = useState(false);
  const [isSending, setIsSending] = useState(false);
  const [waiting, setWaiting] = useState<{ next: () => unknown } | null>(null);
  const exit = useProtectedExit({ enabled: isDirty, isSending });

  const onDirtyChange = useCallback((key: string, dirty: boolean, isSent: boolean) => {
    if (dirty) edited.current.set(key, isSent);
    else edited.current.delete(key);
    setIsDirty(edited.current.size > 0);
    // keeps the last value when no edits remain: otherwise the closing dialog would change its text
    if (edited.current.size > 0) setIsSending([...edited.current.values()].every(Boolean));
  }, []);

  /** Runs `next` once no edits can be lost: waits for a running save, or asks the user whether to discard them. */
  function leaveEdits(next: () => unknown) {
    if (edited.current.size === 0) next();
    else if (isBusy) setWaiting({ next });
    else {
      exit.requestExit(() => {
        setShown((present) => ({ ...present, edition: present.edition + 1 }));
        next();
      });
    }
  }

  const goOn = useEffectEvent((next: () => unknown) => {
    setWaiting(null);
    leaveEdits(next);
  });
  useEffect(() => {
    if (waiting && !isBusy) goOn(waiting.next);
  }, [isBusy, waiting]);

  const turnTo = (item: BuilderItem | null, isOpen = item !== null) =>
    setShown(({ edition }) => ({ item, isOpen, edition }));

  return {
    shown,
    isDirty,
    onDirtyChange,
    leaveEdits,
    turnTo,
    choose(item: BuilderItem, onChosen: () => unknown) {
      const show = () => {
        turnTo(item);
        onChosen();
      };
      if (isSameItem(shown.item, item)) show();
      else leaveEdits(show);
    },
    /** Only has an effect on narrow windows. */
    fold: () => setShown((present) => ({ ...present, isOpen: false })),
    question: exit.dialog,
  };
}

export type PropertiesPanelState = ReturnType<typeof usePropertiesPanel>;
