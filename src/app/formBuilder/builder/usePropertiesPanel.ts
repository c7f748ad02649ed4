import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useProtectedExit } from '../../core/exit/useProtectedExit';
import { type BuilderItem, isSameItem } from './builderItems';

interface ShownProperties {
  item: BuilderItem | null;
  /** Where the window has no room beside the form, the properties cover it. */
  isOpen: boolean;
  /** A new one starts without what was edited in the one before. */
  edition: number;
}

/** Whose properties are shown, and whether something of them has been edited and not saved. */
export function usePropertiesPanel(formId: string, isBusy: boolean) {
  const [shown, setShown] = useState<ShownProperties>({
    item: { kind: 'form', id: formId },
    isOpen: false,
    edition: 0,
  });
  /** Whether what was edited is on its way to the server, by panel. */
  const edited = useRef(new Map<string, boolean>());
  const [isDirty, setIsDirty] = useState(false);
  const [isSending, setIsSending] = useState(false);
  const [waiting, setWaiting] = useState<{ next: () => unknown } | null>(null);
  const exit = useProtectedExit({ enabled: isDirty, isSending });

  const onDirtyChange = useCallback((key: string, dirty: boolean, isSent: boolean) => {
    if (dirty) edited.current.set(key, isSent);
    else edited.current.delete(key);
    setIsDirty(edited.current.size > 0);
    // the question keeps its words while it fades
    if (edited.current.size > 0) setIsSending([...edited.current.values()].every(Boolean));
  }, []);

  /** Asks first when something would be lost. What is being saved isn't: then this waits to see how it ends. */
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
    /** Uncovers the form again. */
    fold: () => setShown((present) => ({ ...present, isOpen: false })),
    question: exit.dialog,
  };
}

export type PropertiesPanelState = ReturnType<typeof usePropertiesPanel>;
