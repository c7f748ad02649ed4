/** Opens an execution for tests, with a small server in memory whose responses can be delayed or fail. */
import { AxiosError, type AxiosResponse } from 'axios';
import { isLocalAnswerId } from '../../form/filling/localAnswerIds';
import {
  type AnswerPayload,
  type ExecutionAnswer,
  type ExecutionRecord,
  executionRecord,
  type MediaItem,
} from '../../form/records/executionRecords';
import type { FormSection } from '../../form/records/formRecords';
import type { NewEvidence } from '../../offline/evidence/evidenceActions';
import type { EvidenceQueueItem } from '../../offline/evidence/evidenceRecords';
import { openRecoveryStore } from '../../offline/recoveryStore';
import { parse } from '../../text/data/schema';
import { TestDevice } from '../core/location/testDevice';
import { openExecutionRunner } from './opened/openExecutionRunner';
import type { RunnerExecution } from './opened/openedExecution';
import type { RunnerDeps } from './opened/runnerDeps';
import { PhonePreparation } from './route/phonePreparation';

/**
 * Builds the error axios raises when a server answers with a failure status. The code fills the
 * message and both fields of the body, while the error's own `code` stays undefined: refusal(409,
 * 'ANSWER_EXISTS') is read through response.status and response.data.error.code.
 */
export function refusal(status: number, code: string) {
  const response = { status, data: { error: { code, message: code } } } as AxiosResponse;
  return new AxiosError(code, undefined, undefined, null, response);
}

/**
 * Keeps one answer per question. Each request awaits `connection` before it touches anything, so a
 * rejected connection leaves answers and signatures as they were.
 */
export class TestServer {
  readonly answers = new Map<string, ExecutionAnswer>();
  media: MediaItem[] = [];
  /** Contents of the signatures, by answer id. */
  readonly signatures = new Map<string, string>();
  isFinished = false;
  /**
   * Time of the latest stored answer, in milliseconds.
   */
  private changedAt = 0;
  /** Awaited by each request: set a promise that rejects to let requests fail. */
  connection: () => Promise<unknown> = async () => {};

  async addAnswer(_id: string, payload: AnswerPayload): Promise<ExecutionAnswer> {
    await this.connection();
    // Checked after the wait, so of two additions held back together for one question, the first
    // is stored and the second refused.
    if (this.answers.has(payload.pergunta_id)) throw refusal(409, 'ANSWER_EXISTS');
    return this.store(payload);
  }

  async changeAnswer(_id: string, answerId: string, payload: AnswerPayload): Promise<ExecutionAnswer> {
    await this.connection();
    // Local ids are unknown to a server. Other ids are not looked up: the answer is stored by the
    // question in the payload.
    if (isLocalAnswerId(answerId)) throw refusal(404, 'NOT_FOUND');
    return this.store(payload);
  }

  async uploadSignature(_id: string, answerId: string, image: File): Promise<void> {
    await this.connection();
    this.signatures.set(answerId, await image.text());
  }

  private store(payload: AnswerPayload): ExecutionAnswer {
    // Derived from the question, so a changed answer keeps its id: question q1 always gives
    // "answer of q1".
    const id = `answer of ${payload.pergunta_id}`;
    // Makes each stamp later than the last, even within one millisecond or with a stopped clock:
    // after 1000, a clock still at 1000 gives 1001.
    this.changedAt = Math.max(this.changedAt + 1, Date.now());
    const answer = { ...payload, id, updated_at: new Date(this.changedAt).toISOString() } as ExecutionAnswer;
    this.answers.set(payload.pergunta_id, answer);
    return answer;
  }

  texts = () => Object.fromEntries([...this.answers].map(([id, answer]) => [id, answer.valor_texto]));
}

/**
 * Wires the runner to in-memory parts and returns them for tests to steer and inspect. `changes`
 * is spread last and shallowly, so passing `evidence` replaces that whole group, not single
 * functions in it.
 */
export function testRunner(
  sections: FormSection[],
  execution: Partial<RunnerExecution> = {},
  changes: Partial<RunnerDeps> = {},
) {
  const server = new TestServer();
  const device = new TestDevice();
  const session = { tenant: 'sabia', user: 'joao' };
  const queue = new Map<string, EvidenceQueueItem>();
  // Successes and failures share this list, in the order they were told.
  const told: string[] = [];
  const left: string[] = [];
  const shown: string[] = [];
  const deps = {
    executionId: 'execution',
    identity: null,
    prefersPhone: () => false,
    isInAndroidApp: false,
    returnTo: '/minha-rotina',
    rights: { canStart: true, canRespond: true, canFinalize: true, canCancel: true },
    theExecution: () => 'a visita',
    isOffline: () => false,
    onConnectionChange: () => () => {},
    location: device,
    server: {
      answers: async () => [...server.answers.values()],
      media: async () => server.media,
      addAnswer: server.addAnswer.bind(server),
      changeAnswer: server.changeAnswer.bind(server),
      uploadSignature: server.uploadSignature.bind(server),
      proposals: async () => [],
      // `structure` is declared further down; the arrow function reads it only when called, after
      // it has been set.
      structure: async () => structure(),
      async finish() {
        // Set before the wait, so with a rejecting connection the caller sees a failure although
        // the execution has ended, as when a response gets lost.
        server.isFinished = true;
        await server.connection();
        return structure();
      },
    },
    evidence: {
      // Both locks run their task at once, without making others wait.
      withAnswerLock: (_execution: string, _question: string, task: () => Promise<unknown>) => task(),
      withDirectUploadLock: (task: () => Promise<unknown>) => task(),
      evidenceContext: () => ({ environment: 'test', ...session }),
      executionEvidence: async () => [...queue.values()],
      executionRemovals: async () => [],
      async enqueueEvidence(evidence: NewEvidence) {
        // Keyed by the upload id, so queueing the same evidence again replaces its item.
        const item = { ...evidence, key: evidence.client_upload_id } as EvidenceQueueItem;
        queue.set(item.key, item);
        return item;
      },
      async retryEvidence(key: string) {
        // Stores a copy, so lists handed out earlier keep the former item.
        queue.set(key, { ...queue.get(key), awaitsStart: undefined } as EvidenceQueueItem);
      },
      removeUnqueued: async () => {},
      removeEvidence: async ({ key }: EvidenceQueueItem) => void queue.delete(key),
      waitEvidence: async () => {},
      finalizeWithEvidence: (_id: string, _context: unknown, request: () => Promise<unknown>) => request(),
    },
    cache: {
      serverMedia: () => server.media,
      refreshServerMedia: async () => {},
      serverMediaRead: async () => {},
      executionChanged: () => {},
      endedElsewhere: () => {},
      finished: () => {},
      confirmed: () => {},
    },
    stage: {
      succeed: (text: string) => told.push(text),
      fail: (text: string) => told.push(text),
      // Empties the array in place, because the test holds the same one.
      clear: () => void told.splice(0),
      showQuestion: (id: string) => shown.push(id),
      showTop: () => {},
      leaveTo: (path: string) => left.push(path),
    },
    openVault: async () => {},
    recoveryStore: openRecoveryStore(null, { environment: 'test', ...session }),
    bringUpToDate: async () => {},
    preparation: new PhonePreparation(),
    announceLocalProgress: () => {},
    announceStoredAnswer: () => {},
    ...changes,
  } as unknown as RunnerDeps;

  // The overrides come after the parsed record and are not parsed themselves.
  const opened = {
    sections,
    execution: {
      ...(parse(executionRecord, { id: 'execution', status: 'EM_ANDAMENTO' }) as ExecutionRecord),
      formulario_snapshot: { secoes: sections },
      ...execution,
    },
  };
  // Computed at each call, so the status turns to FINALIZADA once `finish` was requested.
  const structure = () => ({
    sections,
    execution: { ...opened.execution, ...(server.isFinished && { status: 'FINALIZADA' }) },
  });
  const runner = openExecutionRunner(opened, deps);
  const type = (questionId: string, text: string) =>
    runner.store.dispatch({ type: 'draftEdited', questionId, changes: { text } });
  return { runner, deps, server, device, session, queue, told, left, shown, type, opened };
}
