import { useState } from 'react';
import { type FieldErrors, omitErrorsOfChangedFields } from './focusFormField';

/**
 * Errors of a record's fields. Each edit removes all errors from the server, as it may have compared fields with each
 * other, such as a minimum with a maximum.
 */
export function useFieldErrors() {
  const [{ found, refused }, setErrors] = useState<Record<'found' | 'refused', FieldErrors>>(NONE);
  return {
    errors: { ...found, ...refused },
    /** Sets the errors that the form itself has found. */
    find: (errors: FieldErrors) => setErrors({ found: errors, refused: {} }),
    /** Sets the errors that the server has returned. */
    refuse: (errors: FieldErrors) => setErrors({ found: {}, refused: errors }),
    edit: (changed: object) =>
      setErrors((current) => ({ found: omitErrorsOfChangedFields(changed, current.found), refused: {} })),
  };
}

const NONE = { found: {}, refused: {} };
