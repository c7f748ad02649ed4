import { isCancel } from 'axios';
import { errorText } from '../../../../client/errors';
import { mayHaveBeenProcessed } from '../../../../client/mayHaveBeenProcessed';
import { formValueFingerprint, isFormDirty } from '../edits/edits';
import { beforeSending } from '../readNewest';

/**
 * Makes records one by one. Whoever saves the same again because no response came wants no second one: what the server has
 * made at the first try is found, and returned. With other values it is another record, so people are told to look first.
 */
export function makeOnce<Values, Row>(
  make: (values: Values) => Promise<Row>,
  findMade: (values: Values) => Promise<Row | undefined>,
): (values: Values) => Promise<Row> {
  const unheard = new Set<string>();

  return async (values) => {
    const content = formValueFingerprint(values);
    const made = unheard.has(content) ? await beforeSending(findMade(values)) : undefined;
    unheard.add(content);
    try {
      const row = made ?? (await make(values));
      // whoever saves the same from now on wants another one
      unheard.delete(content);
      return row;
    } catch (failure) {
      if (!mayHaveBeenProcessed(failure)) unheard.delete(content);
      throw withAdvice(failure, 'Se mudar algo antes, confira na lista se o registro já existe.');
    }
  };
}

/** What failed and, where the server may have done it all the same, what to look at before the next try. */
export function withAdvice(failure: unknown, advice: string): unknown {
  if (isCancel(failure) || !mayHaveBeenProcessed(failure)) return failure;
  return new Error(`${errorText(failure)} ${advice}`, { cause: failure });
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
