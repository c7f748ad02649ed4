import { createContext, type ReactNode, useCallback, useRef, useState } from 'react';
import { openAround } from './openAround';

/** A field with an invalid text, such as letters where a number is expected. */
export interface UnreadField {
  control: HTMLElement;
  /** Shows the stored value again. */
  empty: () => void;
}

/** Registers a field. Returns a function to call when its text was corrected, or the field has disappeared. */
type Hold = (field: UnreadField) => () => void;

export const UnreadTextsContext = createContext<Hold>(() => () => {});

/**
 * The fields of a record with invalid texts, also on other tabs or in collapsed blocks. Nothing of the record may be
 * saved until they are corrected, as their values would be missing.
 */
export function useUnreadTexts() {
  // a ref, as the user may press Enter before the next render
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
    /** Call this before a save: focuses the first invalid field, and returns whether there is one. */
    correct() {
      const [first] = held.current;
      if (first) openAround(first.control);
      return first !== undefined;
    },
    /** Shows the stored values again, when the user discards the edits. */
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

/** Must be around all number fields of a record, including those on other tabs and in collapsed blocks. */
export const FieldsOfRecord = ({ unread, children }: FieldsOfRecordProps) => (
  <UnreadTextsContext value={unread.hold}>{children}</UnreadTextsContext>
);
