import { mayHaveArrived } from '../../../../client/mayHaveArrived';
import { answerForAsker } from '../../../../client/session/asker';
import { isFormDirty } from '../../widgets/forms/formState';

/** What was sent without an answer, and from which form. */
interface Attempt<Values> {
  values: Values;
  form?: object;
  isTold?: boolean;
}

const ALREADY_MADE =
  'O que foi enviado antes e ficou sem resposta já está na lista. Confira, e salve de novo só se quiser criar outro.';

/**
 * Makes records one by one. Whoever saves the same again because no answer came wants no second one: what the server
 * has made at the first try is found, and is the answer.
 *
 * Whoever has changed something in the same `form` before they try again mostly wants no second one either. What is
 * surely meant, by a code that no other record has, gets the changes by `change`. Where that answers nothing it may be a
 * colleague's that says the same, or people have gone on to the next one: they are led to the list, once, and decide.
 */
export function makeOnce<Values, Row>(
  make: (values: Values) => Promise<Row>,
  findMade: (values: Values) => Promise<Row | undefined>,
  change?: (made: NonNullable<Row>, values: Values) => Promise<Row> | undefined,
): (values: Values, form?: object) => Promise<Row> {
  let unanswered: Attempt<Values>[] = [];

  return async (values, form) => {
    const isSame = (attempt: Attempt<Values>) => !isFormDirty(attempt.values, values);

    async function send(request: Promise<Row>): Promise<Row> {
      try {
        const row = await request;
        // whoever saves the same from now on wants another one
        unanswered = [];
        return row;
      } catch (failure) {
        if (mayHaveArrived(failure)) unanswered.push({ values, form });
        throw failure;
      }
    }

    const find = (sent: Values) => answerForAsker(findMade(sent));

    const same = unanswered.some(isSame) && (await find(values));
    if (same) return send(Promise.resolve(same));
    for (const attempt of unanswered) {
      if (isSame(attempt) || attempt.form !== form || attempt.isTold) continue;
      const made = await find(attempt.values).catch((failure) => {
        // some tell people themselves what they have found
        attempt.isTold = !mayHaveArrived(failure);
        throw failure;
      });
      if (!made) continue;
      const changing = change?.(made, values);
      if (changing) return send(changing);
      attempt.isTold = true;
      throw new Error(ALREADY_MADE);
    }
    return send(make(values));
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
