import { createContext, type ReactNode, useCallback, useRef, useState } from 'react';
import { openAround } from './openAround';

/** A field with a text that can't be read as what the field is for. */
export interface UnreadField {
  control: HTMLElement;
  /** Shows again what the record holds. */
  empty: () => void;
}

/** Returns the function to call once the text is corrected, or gone with its field. */
type Hold = (field: UnreadField) => () => void;

export const UnreadTextsContext = createContext<Hold>(() => () => {});

/**
 * The texts in a record's fields that can't be read. They wait there to be corrected, also on another tab or in a folded
 * block; until then nothing of the record is saved, as it would be saved without them.
 */
export function useUnreadTexts() {
  // whoever types fast presses Enter before the screen is drawn again
  const held = useRef(new Set<UnreadField>());
  const [areThere, setAreThere] = useState(false);
  const hold = useCallback<Hold>((field) => {
    held.current.add(field);
    setAreThere(true);
    return () => {
      held.current.delete(field);
      setAreThere(held.current.size > 0);
    };
  }, []);

  return {
    hold,
    areThere,
    /** Before a save: leads to the first of them, and says whether there is one. */
    correct() {
      const [first] = held.current;
      if (first) openAround(first.control);
      return first !== undefined;
    },
    /** For whoever gives up their edits. */
    empty() {
      for (const field of held.current) field.empty();
    },
  };
}

export type UnreadTexts = ReturnType<typeof useUnreadTexts>;

interface FieldsOfRecordProps {
  unread: UnreadTexts;
  children: ReactNode;
}

/** Stands around all number fields of a record, whichever tabs and blocks they are divided into. */
export const FieldsOfRecord = ({ unread, children }: FieldsOfRecordProps) => (
  <UnreadTextsContext value={unread.hold}>{children}</UnreadTextsContext>
);
