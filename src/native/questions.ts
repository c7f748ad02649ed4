/**
 * The phone lays its questions over the app, for a permission as well as for the screen lock. Each ends with a return to
 * the app right behind the answer, which is no wish of the worker's.
 */
let answered = 0;

/** Moves with each answer. */
export const answeredQuestions = () => answered;

/** For whatever may bring up a question. */
export async function asking<Answer>(question: Promise<Answer>): Promise<Answer> {
  try {
    return await question;
  } finally {
    answered += 1;
  }
}
