import { createContext, type ReactNode, useCallback, useRef, useState } from 'react';
import { revealControl } from './revealControl';

/** A field with an invalid text, such as letters where a number or date is expected. */
export interface InvalidField {
  control: HTMLElement;
  /** Shows the stored value again. */
  reset: () => void;
}

/** Registers a field. Returns a function to call when its text was corrected, or the field has disappeared. */
type RegisterField = (field: InvalidField) => () => void;

export const InvalidFieldsContext = createContext<RegisterField>(() => () => {});

/**
 * The fields of a record with invalid texts, also on other tabs or in collapsed blocks. Nothing of the record may be
 * saved until they are corrected, as their values would be missing.
 */
export function useInvalidFields() {
  // a ref, as the user may press Enter before the next render
  const registered = useRef(new Set<InvalidField>());
  const [exist, setExist] = useState(false);
  const register = useCallback<RegisterField>((field) => {
    registered.current.add(field);
    setExist(true);
    return () => {
      registered.current.delete(field);
      setExist(registered.current.size > 0);
    };
  }, []);

  return {
    register,
    exist,
    /** Call this before a save: focuses the first invalid field, and returns whether there is one. */
    focusFirst() {
      const [first] = registered.current;
      if (first) revealControl(first.control);
      return first !== undefined;
    },
    /** Shows the stored values again, when the user discards the edits. */
    resetAll() {
      for (const field of registered.current) field.reset();
    },
  };
}

export type InvalidFields = ReturnType<typeof useInvalidFields>;

interface InvalidFieldsProviderProps {
  invalidFields: InvalidFields;
  children: ReactNode;
}

/** Must be around all number and date fields of a record, including those on other tabs and in collapsed blocks. */
export const InvalidFieldsProvider = ({ invalidFields, children }: InvalidFieldsProviderProps) => (
  <InvalidFieldsContext value={invalidFields.register}>{children}</InvalidFieldsContext>
);
