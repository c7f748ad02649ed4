import { useState } from 'react';
import { isFormDirty } from './formState';

/**
 * What one person has changed of a record, laid over the record as the server has it. So colleagues may change other
 * fields of it meanwhile: theirs show at once, and saving takes nothing of theirs back.
 */
export function useEditsOver<Values extends object>(saved: Values) {
  const [held, setHeld] = useState<Partial<Values>>({});
  const edits = differences(saved, held);
  const values: Values = { ...saved, ...edits };

  return {
    values,
    edits,
    dirty: Object.keys(edits).length > 0,
    change: (changed: Partial<Values>) =>
      setHeld((current) => differences(saved, { ...current, ...changed })),
    /** For after a save: what was typed while it was on its way is still to be saved. */
    drop: () => setHeld((current) => differences(held, current)),
  };
}

/** A field that is as it was again has not been changed: what a colleague makes of it later must show. */
function differences<Values extends object>(saved: Partial<Values>, edits: Partial<Values>): Partial<Values> {
  const names = Object.keys(edits) as (keyof Values)[];
  return Object.fromEntries(
    names.filter((name) => isFormDirty(saved[name], edits[name])).map((name) => [name, edits[name]]),
  ) as Partial<Values>;
}
