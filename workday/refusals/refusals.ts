/** Ways in which the server and the phone's shell may refuse what the program requests. */
import { CodedError } from '../../src/text/data/codedErrors';
import type { Handset } from '../phone/handset';
import { PHASES, type Phase, type Shift } from './shift';

const HOUR = 3_600_000;
const SENTENCE = 'O servidor recusou por enquanto.';

const says = (status: number, code: string) => async () =>
  Response.json({ error: { code, message: SENTENCE } }, { status });

/** Refuses like a proxy in front of the server, whose errors have no code. */
const gatewaySays = (status: number) => async () => Response.json({ message: 'Refused' }, { status });

const noResponse = () => Promise.reject(new TypeError('Failed to fetch'));

type Refusal = (ask: () => Promise<unknown>, phone: Handset) => Promise<unknown>;

const OF_SERVER = {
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
  '401 without a code': gatewaySays(401),
  '403 without a code': gatewaySays(403),
  '404 without a code': gatewaySays(404),
  '409 without a code': gatewaySays(409),
  '422 without a code': gatewaySays(422),
  'no response': noResponse,
  'a response that gets lost': (ask) => ask().then(noResponse),
  'a page of the shop’s network': async () =>
    new Response('<html>Bem-vindo ao Wi-Fi</html>', { headers: { 'content-type': 'text/html' } }),
} satisfies Record<string, Refusal>;

const OF_SHELL = {
  'a failure': () => Promise.reject(new CodedError('NATIVE_OFFLINE_FAILURE_DATA_PRESERVED')),
  'the end of the app': (_, phone) => phone.end(),
  'the end of the app right after': (ask, phone) => ask().then(() => phone.end()),
} satisfies Record<string, Refusal>;

type RefusalName = keyof typeof OF_SERVER | keyof typeof OF_SHELL;
const REFUSALS: Record<RefusalName, Refusal> = { ...OF_SERVER, ...OF_SHELL };

export const refuseWith = (status: keyof typeof OF_SERVER) => OF_SERVER[status](noResponse);

/** `question` is a request or an operation of the shell; its first use in or after `phase` is refused. */
export type Cell<Scenario = string> = [
  scenario: Scenario,
  phase: Phase,
  question: string,
  refusal: RefusalName,
  span: 'once' | 'for an hour',
];

/** Returns every way in which one request or shell operation may fail. */
export function cellsOf<Scenario>(scenario: Scenario, phase: Phase, question: string): Cell<Scenario>[] {
  const refusals = Object.keys(question.includes(' ') ? OF_SERVER : OF_SHELL) as RefusalName[];
  return refusals.flatMap((refusal): Cell<Scenario>[] => [
    [scenario, phase, question, refusal, 'once'],
    [scenario, phase, question, refusal, 'for an hour'],
  ]);
}

export class Trouble {
  /** Time when the refusals end, or null before the first one. */
  private end: number | null = null;

  constructor(private readonly cell: Cell) {}

  get hasCome(): boolean {
    return this.end !== null;
  }

  meet(shift: Shift, question: string, ask: () => Promise<unknown>): Promise<unknown> {
    const [, phase, refused, refusal, span] = this.cell;
    const isDue = question === refused && PHASES.indexOf(shift.phase) >= PHASES.indexOf(phase);
    if (!isDue || (this.end !== null && Date.now() >= this.end)) return ask();
    this.end ??= span === 'once' ? 0 : Date.now() + HOUR;
    return REFUSALS[refusal](ask, shift.phone);
  }
}
