/** What may be refused to the program on a bad day, and how. */
import { CodedError } from '../../../text/data/codedErrors';
import type { Handset, Meet } from '../phone/handset';

const HOUR = 3_600_000;

const SENTENCE = 'O servidor recusou por enquanto.';

/**
 * The code and the sentence stand both at the top and under error, so a reader of either shape
 * finds them. Each call builds a new Response, since a body can be read only once.
 */
const says = (status: number, code: string) => async () =>
  Response.json({ error: { code, message: SENTENCE }, code, message: SENTENCE }, { status });

const noAnswer = () => Promise.reject(new TypeError('Failed to fetch'));

type Play = (ask: () => Promise<unknown>, phone: Handset) => Promise<unknown>;

/** Of the server, or of whoever answers in its place. */
export const REQUEST_REFUSALS = {
  400: says(400, 'INVALID_REQUEST'),
  401: says(401, 'ACCESS_TOKEN_INVALID'),
  403: says(403, 'FORBIDDEN'),
  404: says(404, 'NOT_FOUND'),
  409: says(409, 'CONFLICT'),
  410: says(410, 'GONE'),
  412: says(412, 'OFFLINE_GRANT_INVALID'),
  413: says(413, 'PAYLOAD_TOO_LARGE'),
  422: says(422, 'VALIDATION_ERROR'),
  423: says(423, 'LOCKED'),
  429: says(429, 'TOO_MANY_REQUESTS'),
  500: says(500, 'INTERNAL_ERROR'),
  503: says(503, 'UNAVAILABLE'),
  'no answer': noAnswer,
  'an answer that gets lost': (ask) => ask().then(noAnswer),
  'a page of the shop’s network': async () =>
    new Response('<html>Bem-vindo ao Wi-Fi</html>', { headers: { 'content-type': 'text/html' } }),
} satisfies Record<string, Play>;

/** Of the phone's shell. */
export const CALL_REFUSALS = {
  'a failure': () => Promise.reject(new CodedError('NATIVE_OFFLINE_FAILURE_DATA_PRESERVED')),
  'the end of the app': (_, phone) => {
    // The promise never settles: the program that asked has ended and must neither go on nor see a
    // failure.
    phone.end();
    return new Promise(() => {});
  },
  'the end of the app once it is done': async (ask, phone) => {
    // The work is done before the app ends, but the program never hears of it and must find out
    // after its next start.
    await ask();
    phone.end();
    return new Promise(() => {});
  },
} satisfies Record<string, Play>;

export type RefusalName = keyof typeof REQUEST_REFUSALS | keyof typeof CALL_REFUSALS;

const REFUSALS: Record<RefusalName, Play> = { ...REQUEST_REFUSALS, ...CALL_REFUSALS };

/**
 * A space, as between method and path, marks a request; without one it is a call to the shell.
 */
export const isRequest = (question: string) => question.includes(' ');

export type Span = 'once' | 'for an hour';

export interface Trouble {
  question: string;
  refusal: RefusalName;
  span: Span;
}

/** Begins with the first question that it is for. */
export function meeting(trouble: Trouble, phone: () => Handset): Meet {
  let end: number | null = null;
  return async (question, ask) => {
    if (question !== trouble.question) return ask();
    const isOver = end !== null && Date.now() >= end;
    // Set at the first matching question, which is therefore refused in both spans. For 'once' the
    // end is 0, so the second one passes. For an hour, a first refusal at 8:00 holds until 8:59,
    // and a question at 9:00 passes.
    end ??= trouble.span === 'once' ? 0 : Date.now() + HOUR;
    return isOver ? ask() : (REFUSALS[trouble.refusal](ask, phone()) as ReturnType<typeof ask>);
  };
}
