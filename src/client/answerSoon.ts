import { AxiosError } from 'axios';

/** In milliseconds. */
const PATIENCE = 10_000;

/**
 * For what is read on the way to a save: people wait for the whole of it, so on a silent line they are told soon. A late
 * answer still reaches whoever else has asked.
 */
export function answerSoon<Answer>(reading: Promise<Answer>): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const silence = setTimeout(reject, PATIENCE, new AxiosError('timeout', AxiosError.ETIMEDOUT));
    reading.then(resolve, reject).finally(() => clearTimeout(silence));
  });
}
