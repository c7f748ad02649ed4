/** Ways in which the server and the phone's shell may refuse what the program requests. */
import { CodedError } from '../../src/text/data/codedErrors';
import type { SimulatedPhone } from '../phone/simulatedPhone';
import { PHASES, type Phase, type SimulatedShift } from './simulatedShift';

const HOUR = 3_600_000;
const SENTENCE = 'O servidor recusou por enquanto.';

/**
 * Answers without calling `ask`, so the request never reaches the server. Each call builds a new
 * Response because a body can be read only once.
 */
const refuseWithCode = (status: number, code: string) => async () =>
  Response.json({ error: { code, message: SENTENCE } }, { status });

/** Refuses like a proxy in front of the server, whose errors have no code. */
const refuseWithoutCode = (status: number) => async () => Response.json({ message: 'Refused' }, { status });

/**
 * Rejects with a TypeError, as fetch does when the network fails.
 */
const failWithoutResponse = () => Promise.reject(new TypeError('Failed to fetch'));

/**
 * `ask` carries out the real request or operation. A refusal decides whether that happens before
 * it fails.
 */
type Refusal = (ask: () => Promise<unknown>, phone: SimulatedPhone) => Promise<unknown>;

/**
 * The keys are the names used in refusal cases, and `satisfies` keeps them as literal types for
 * RefusalName. Only 'a response that gets lost' calls `ask`, so there the server's data may have
 * changed although the phone sees a failure.
 */
const SERVER_REFUSALS = {
  400: refuseWithCode(400, 'INVALID_REQUEST'),
  401: refuseWithCode(401, 'ACCESS_TOKEN_INVALID'),
  403: refuseWithCode(403, 'FORBIDDEN'),
  404: refuseWithCode(404, 'NOT_FOUND'),
  409: refuseWithCode(409, 'CONFLICT'),
  410: refuseWithCode(410, 'GONE'),
  412: refuseWithCode(412, 'OFFLINE_GRANT_INVALID'),
  413: refuseWithCode(413, 'PAYLOAD_TOO_LARGE'),
  422: refuseWithCode(422, 'VALIDATION_ERROR'),
  423: refuseWithCode(423, 'LOCKED'),
  429: refuseWithCode(429, 'TOO_MANY_REQUESTS'),
  500: refuseWithCode(500, 'INTERNAL_ERROR'),
  503: refuseWithCode(503, 'UNAVAILABLE'),
  '401 without a code': refuseWithoutCode(401),
  '403 without a code': refuseWithoutCode(403),
  '404 without a code': refuseWithoutCode(404),
  '409 without a code': refuseWithoutCode(409),
  '422 without a code': refuseWithoutCode(422),
  'no response': failWithoutResponse,
  'a response that gets lost': (ask) => ask().then(failWithoutResponse),
  'a page of the shop’s network': async () =>
    new Response('<html>Bem-vindo ao Wi-Fi</html>', { headers: { 'content-type': 'text/html' } }),
} satisfies Record<string, Refusal>;

/**
 * The last two differ in what survives: the app ends either instead of the operation or once the
 * operation has succeeded.
 */
const SHELL_FAILURES = {
  'a failure': () => Promise.reject(new CodedError('NATIVE_OFFLINE_FAILURE_DATA_PRESERVED')),
  'the end of the app': (_, phone) => phone.killApp(),
  'the end of the app right after': (ask, phone) => ask().then(() => phone.killApp()),
} satisfies Record<string, Refusal>;

type RefusalName = keyof typeof SERVER_REFUSALS | keyof typeof SHELL_FAILURES;
const REFUSALS: Record<RefusalName, Refusal> = { ...SERVER_REFUSALS, ...SHELL_FAILURES };

/**
 * Gives the refusal alone, with no request behind it. For 'a response that gets lost', the
 * substitute for `ask` fails by itself, which looks the same to the caller.
 */
export const refuseWith = (status: keyof typeof SERVER_REFUSALS) =>
  SERVER_REFUSALS[status](failWithoutResponse);

/** `question` is a request or an operation of the shell; its first use in or after `phase` is refused. */
export type RefusalCase<Scenario = string> = [
  scenario: Scenario,
  phase: Phase,
  question: string,
  refusal: RefusalName,
  span: 'once' | 'for an hour',
];

/** Returns every way in which one request or shell operation may fail. */
export function buildRefusalCases<Scenario>(
  scenario: Scenario,
  phase: Phase,
  question: string,
): RefusalCase<Scenario>[] {
  // A request contains a space between method and path, an operation of the shell doesn't. A
  // request thus gets 21 refusals in two spans, 42 cases, and an operation gets 3 refusals, 6
  // cases.
  const refusals = Object.keys(question.includes(' ') ? SERVER_REFUSALS : SHELL_FAILURES) as RefusalName[];
  return refusals.flatMap((refusal): RefusalCase<Scenario>[] => [
    [scenario, phase, question, refusal, 'once'],
    [scenario, phase, question, refusal, 'for an hour'],
  ]);
}

/**
 * Applies one case to one run. It keeps the end of the refusals as its only state, so a new run
 * needs a new injector.
 */
export class RefusalInjector {
  /** Time when the refusals end, or null before the first one. */
  private endsAt: number | null = null;

  constructor(private readonly cell: RefusalCase) {}

  /**
   * Stays true after the refusals have ended, which tells whether the case ever took effect.
   */
  get hasRefused(): boolean {
    return this.endsAt !== null;
  }

  intercept(shift: SimulatedShift, question: string, ask: () => Promise<unknown>): Promise<unknown> {
    const [, phase, refused, refusal, span] = this.cell;
    // The question must equal the case's text exactly, including any `*`. Later phases count too,
    // so a request first made in the afternoon still meets a refusal that is due from the morning.
    const isDue = question === refused && PHASES.indexOf(shift.phase) >= PHASES.indexOf(phase);
    if (!isDue || (this.endsAt !== null && Date.now() >= this.endsAt)) return ask();
    // For 'once' the end is 0, which has always passed by the next call. For an hour, `??=` keeps
    // the first end: refused at 08:00 and again at 08:30, the question gets through from 09:00.
    this.endsAt ??= span === 'once' ? 0 : Date.now() + HOUR;
    return REFUSALS[refusal](ask, shift.phone);
  }
}
