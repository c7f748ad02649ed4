/*
 * Checks what a photo takes along when its question has typed text but no answer yet: with an
 * identity in the world the queued entry carries no text, and without one it carries what was
 * typed.
 */
import { expect, test } from 'vitest';
import { question, section } from '../../../form/testForm';
import type { RunnerWorld } from '../opened/runnerWorld';
import { testRunner } from '../testRunner';

const stall = question('stall', { exige_foto: true });
const photo = { id: 'photo', kind: 'FOTO', file: new File(['photo'], 'foto.jpg') } as const;

test.each([
  ['brings the answer along', {}, 'Em ordem'],
  ['leaves it to the outbox', { identity: {} }, null],
])('a photo for a question without an answer %s', async (_, world, text) => {
  const { runner, queue, type } = testRunner([section('s', [stall])], {}, world as RunnerWorld);
  type('stall', 'Em ordem');
  await runner.media.keepFiles(stall, [photo]);
  expect(queue.get('photo')?.answer.valor_texto).toBe(text);
});
