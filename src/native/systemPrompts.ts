/**
 * Number of closed Android prompts, such as those for a permission or the screen lock. They cover the app, so closing
 * one looks as if the worker had returned to it.
 */
let closed = 0;

export const countClosedSystemPrompts = () => closed;

/** For every call that may open an Android prompt. */
export async function trackSystemPrompt<Result>(question: Promise<Result>): Promise<Result> {
  try {
    return await question;
  } finally {
    closed += 1;
  }
}
