import { normaliseError } from '../../../../client/errors';
import { answerForAsker } from '../../../../client/session/asker';
import { isFormDirty } from '../../widgets/forms/formState';

/**
 * Makes records one by one. Whoever saves the same again because no answer came wants no second one: what the server
 * has made at the first try is found, and is the answer.
 */
export function makeOnce<Values, Row>(
  make: (values: Values) => Promise<Row>,
  findMade: (values: Values) => Promise<Row | undefined>,
): (values: Values) => Promise<Row> {
  const unanswered = new Set<string>();
  return async (values) => {
    const content = JSON.stringify(values);
    try {
      const made = unanswered.has(content) ? await answerForAsker(findMade(values)) : undefined;
      const row = made ?? (await make(values));
      // whoever saves the same from now on wants another one
      unanswered.delete(content);
      return row;
    } catch (failure) {
      if (normaliseError(failure).isNetworkError) unanswered.add(content);
      throw failure;
    }
  };
}

/** Whether a record of the server's is what was to be made. */
export function isMadeOf(stored: object, values: object): boolean {
  return !isFormDirty(stored, asStored(values));
}

/** The server keeps no blanks around a text. */
export function asStored<Values extends object>(values: Values): Values {
  const stored = Object.entries(values).map(([name, value]) => [
    name,
    typeof value === 'string' ? value.trim() : value,
  ]);
  return Object.fromEntries(stored) as Values;
}
