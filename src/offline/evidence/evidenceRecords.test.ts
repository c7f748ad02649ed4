/*
 * Pins the wording of the queue's status line, and the rule that decides whether stored evidence
 * belongs to the present session. Both functions take plain objects, so the tables need neither a
 * database nor a server.
 */
import { expect, test } from 'vitest';
import { describeEvidenceQueue, sameEvidenceContext } from './evidenceRecords';

const waiting = {};
const sending = { isSending: true };
const refused = { refused: { times: 1, last: 0, code: 'FILE_TOO_LARGE', sentence: 'Grande demais.' } };

// The order of the checks matters: offline, `[refused, waiting]` counts as 2 stored items and
// hides the error, while online one refusal hides the upload that is running.
test.each([
  [[], false, 'Tudo salvo'],
  [[refused, waiting], false, '2 evidências guardadas neste dispositivo, aguardando conexão'],
  [[refused, sending], true, '1 evidência com erro'],
  [[sending, waiting, waiting], true, '1 evidência sendo enviada · 2 aguardando'],
  [[waiting, waiting], true, '2 evidências aguardando envio'],
  [[{ awaitsExecution: true as const }], true, '1 evidência guardada neste dispositivo'],
])('describes the upload queue %j (online: %s) as "%s"', (items, isOnline, expected) => {
  expect(describeEvidenceQueue(items, isOnline)).toBe(expected);
});

const scope = (id: string, host: string) => `mobile-server:v1:${id}:https%3A%2F%2F${host}`;

// Id and host vary separately in the first two rows: the server's id decides, not its address.
test.each([
  ['the same server at another address', scope('a', 'old.example'), scope('a', 'new.example'), true],
  ['another server at the same address', scope('a', 'old.example'), scope('b', 'old.example'), false],
  ['another website', 'https://one.example/api', 'https://two.example/api', false],
])('photos stored for one server may be uploaded to %s: $3', (_, environment, present, expected) => {
  const ana = { tenant: 'portal', user: 'ana' };
  expect(sameEvidenceContext({ ...ana, environment }, { ...ana, environment: present })).toBe(expected);
});
