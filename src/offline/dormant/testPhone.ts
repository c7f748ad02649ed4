/** Test setup: a worker's phone, with a connection that the test can interrupt. */
import { AxiosError, type AxiosResponse } from 'axios';
import type { AnswerPayload } from '../../form/records/executionRecords';
import { digestCanonicalJson } from '../../text/data/canonicalJson';
import type { AnswerRecord } from '../localFirst/records/answer';
import type { HeadRecord } from '../localFirst/records/head';
import { addIdToList } from '../localFirst/records/scopeIndexes';
import { type LocalFirstDeps, LocalWork } from '../localFirst/runner/localWork';
import { buildExecutionPackage } from '../localFirst/store/sending/localPackage';
import { isQuestionAnswered, normalizeAnswerPayload } from '../localFirst/storedAnswers';
import { openPhone } from '../localFirst/testWork';
import { answerPayloadToIntent } from '../localFirst/values/intents';
import type { VaultSession } from '../vault/authorization/guard';
import { storeFinalAnswerChanges } from './reconciliation/store/storeFinalAnswerChanges';

/**
 * Runs LocalWork on the store of openPhone, with only the surroundings replaced. Tests get the
 * members of openPhone as well, such as the records function that fillAndFinish needs.
 */
export async function openTestPhone() {
  const opened = await openPhone();
  // An object, not a plain boolean, so that a test can set isUp to false later and connected sees
  // it at its next call.
  const connection = { isUp: true };
  // A session that never ends: its checks always pass, and the access mode asked for is ignored.
  const vaultSession: Partial<VaultSession> = {
    isCurrent: () => true,
    assertCurrent() {},
    transaction: (_access, work) => opened.transaction(work),
  };
  // Only these members exist. The cast below hides that from TypeScript, so work that needs
  // another one finds undefined.
  const deps: Partial<LocalFirstDeps> = {
    supported: () => true,
    connected: () => connection.isUp,
    vaultSession: () => vaultSession as VaultSession,
    changed() {},
    illustrations: {
      prepare: async () => {},
      downloadAndBuildManifest: async () => ({ key: 'images', value: {} }),
    } as unknown as LocalFirstDeps['illustrations'],
  };
  return { ...opened, connection, work: new LocalWork(deps as LocalFirstDeps) };
}

/** A refusal by the server, as the HTTP client reports it. */
export function refusal(status: number, code: string): AxiosError {
  // The code is placed in the response body under error.code. The error's own code stays
  // undefined.
  const response = { status, data: { error: { code } } } as AxiosResponse;
  return new AxiosError('refused', undefined, undefined, null, response);
}

type TestPhone = Awaited<ReturnType<typeof openTestPhone>>;

/**
 * Brings an execution to the state after its finish without going through the screens. Answers,
 * package, queue and head are written in one records call and must agree: the package is built
 * from the same answers that are stored, and the head names that package by id and digest.
 */
export async function fillAndFinish({ records }: TestPhone, executionId: string, payloads: AnswerPayload[]) {
  await records(executionId, async (tx) => {
    const head = await tx.readExecutionHead();
    const answers = (await tx.readAnswers(head)).map((answer) => answered(answer, payloads));
    for (const answer of answers) tx.put(tx.keys.answer(answer.question.id), answer);
    const [prepared, media] = await Promise.all([tx.readPreparedRecord(head), tx.readMediaIndex(head)]);
    const packet = buildExecutionPackage({ head, prepared, answers, media }, 1);
    // The same function that wiring.ts passes as freezeIntents, so tests store what builds with
    // reconciliation store at the finish.
    await storeFinalAnswerChanges(tx, head, answers, packet);
    tx.put(tx.keys.packet, packet);
    tx.put(tx.keys.queue, addIdToList(await tx.readExecutionQueue(), executionId));
    // The count follows the answered flags, not the number of payloads: two payloads of which one
    // counts as unanswered give 1.
    tx.put(tx.keys.head, {
      ...head,
      state: 'AGUARDANDO_SINCRONIZACAO',
      started: true,
      answered: answers.filter((answer) => answer.answered).length,
      finalized_at: packet.finalized_at,
      package_id: packet.package_id,
      package_digest: await digestCanonicalJson(packet),
    } satisfies HeadRecord);
  });
}

/**
 * Answers without a payload stay as they are. For the others the intent is derived from the
 * normalised payload, and a reconciliation that exists gets the same intent, so that the two don't
 * disagree.
 */
function answered(answer: AnswerRecord, payloads: AnswerPayload[]): AnswerRecord {
  const { question, reconciliation } = answer;
  const received = payloads.find(({ pergunta_id }) => pergunta_id === question.id);
  if (!received) return answer;
  const payload = normalizeAnswerPayload(question, received);
  const intent = answerPayloadToIntent(question, payload);
  return {
    ...answer,
    payload,
    answered: isQuestionAnswered(question, payload),
    dbFirstIntent: intent,
    ...(reconciliation && { reconciliation: { ...reconciliation, intent } }),
  };
}
