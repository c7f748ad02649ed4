import { useState } from 'react';
import { errorsBeside, type FieldErrors } from './focusFormField';

/**
 * What must be corrected in a record, field by field. The server may have judged fields by each other, such as a limit by
 * its opposite: what it has said is out of date with the next edit, whichever field that is in.
 */
export function useFieldErrors() {
  const [{ found, refused }, setErrors] = useState<Record<'found' | 'refused', FieldErrors>>(NONE);
  return {
    errors: { ...found, ...refused },
    /** By what the form can tell itself. */
    find: (errors: FieldErrors) => setErrors({ found: errors, refused: {} }),
    /** By the server. */
    refuse: (errors: FieldErrors) => setErrors({ found: {}, refused: errors }),
    edit: (changed: object) =>
      setErrors((current) => ({ found: errorsBeside(changed, current.found), refused: {} })),
  };
}

const NONE = { found: {}, refused: {} };
