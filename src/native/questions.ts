/**
 * The phone lays its questions over the app, for a permission as well as for the screen lock. Each ends with a return to
 * the app, which is no wish of the worker's.
 */
let closed = 0;

/** Moves with each that closes. */
export const closedQuestions = () => closed;

/** For whatever may bring up a question. */
export async function asking<Result>(question: Promise<Result>): Promise<Result> {
  try {
    return await question;
  } finally {
    closed += 1;
  }
}
