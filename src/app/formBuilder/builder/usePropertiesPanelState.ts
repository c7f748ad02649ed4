import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useProtectedExit } from '../../core/exit/useProtectedExit';
import { type BuilderItem, isSameBuilderItem } from './builderItems';

interface ShownProperties {
  item: BuilderItem | null;
  /** Whether the panel is open on narrow windows, where it is a drawer over the form. */
  isOpen: boolean;
  /** React key of the panel's content. Increasing it discards the unsaved edits. */
  contentKey: number;
}

/** Holds which item's properties are shown, and whether they have unsaved edits. */
export function usePropertiesPanelState(formId: string, isBusy: boolean) {
  const [shown, setShown] = useState<ShownProperties>({
    item: { kind: 'form', id: formId },
    isOpen: false,
    contentKey: 0,
  });
  /** Keys of panels with unsaved edits, mapped to whether the edits are already being saved. */
  const sentByPanel = useRef(new Map<string, boolean>());
  const [isDirty, setIsDirty] = useState(false);
  const [isSending, setIsSending] = useState(false);
  const [deferred, setDeferred] = useState<{ next: () => unknown } | null>(null);
  const exit = useProtectedExit({ enabled: isDirty, isSending });

  const onDirtyChange = useCallback((key: string, dirty: boolean, isSent: boolean) => {
    if (dirty) sentByPanel.current.set(key, isSent);
    else sentByPanel.current.delete(key);
    setIsDirty(sentByPanel.current.size > 0);
    // keeps the last value when no edits remain, as otherwise the closing dialog would change its text
    if (sentByPanel.current.size > 0) setIsSending([...sentByPanel.current.values()].every(Boolean));
  }, []);

  /** Runs `next` once no edits can be lost: waits for a running save, or asks the user whether to discard them. */
  function confirmDiscardThen(next: () => unknown) {
    if (sentByPanel.current.size === 0) next();
    else if (isBusy) setDeferred({ next });
    else {
      exit.requestExit(() => {
        setShown((present) => ({ ...present, contentKey: present.contentKey + 1 }));
        next();
      });
    }
  }

  const continueAfterSave = useEffectEvent((next: () => unknown) => {
    setDeferred(null);
    confirmDiscardThen(next);
  });
  useEffect(() => {
    if (deferred && !isBusy) continueAfterSave(deferred.next);
  }, [isBusy, deferred]);

  const showItem = (item: BuilderItem | null, isOpen = item !== null) =>
    setShown(({ contentKey }) => ({ item, isOpen, contentKey }));

  return {
    shown,
    isDirty,
    onDirtyChange,
    confirmDiscardThen,
    showItem,
    selectItem(item: BuilderItem, onSelected: () => unknown) {
      const showSelected = () => {
        showItem(item);
        onSelected();
      };
      if (isSameBuilderItem(shown.item, item)) showSelected();
      else confirmDiscardThen(showSelected);
    },
    /** Only has an effect on narrow windows. */
    closeDrawer: () => setShown((present) => ({ ...present, isOpen: false })),
    question: exit.dialog,
  };
}

export type PropertiesPanelState = ReturnType<typeof usePropertiesPanelState>;
