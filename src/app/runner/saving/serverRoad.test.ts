/*
 * Checks when the phone learns of an answer typed while its copy of the form is still being
 * prepared. The save puts the answer on the server right away, and the phone's cache gets it only
 * once the preparation reports `ready`.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { stubBrowser } from '../../../client/testBrowser';
import { question, section } from '../../../form/testForm';
import { PhonePreparation } from '../route/phonePreparation';
import type { RunnerWorld } from '../session/runnerWorld';
import { testRunner } from '../testRunner';

beforeEach(() => void stubBrowser());

test('an answer given while the form is still being prepared is told to the phone last', async () => {
  const told: string[] = [];
  const phone = {
    getPreparation: async () => null,
    getOperationsForExecution: async () => [],
    cacheRunnerAnswer: async () => told.push('the answer'),
    readRunnerStructure: () => Promise.reject(new Error('OFFLINE_STRUCTURE_UNAVAILABLE')),
  };
  const preparation = new PhonePreparation();
  preparation.follow({ state: 'preparing' });
  const { runner, server, type } = testRunner([section('s', [question('who')])], {}, {
    identity: {},
    phone,
    whenPrepared: preparation.whenOver,
  } as unknown as RunnerWorld);
  type('who', 'Ana');
  await runner.saving.save('who');
  expect(server.texts()).toEqual({ who: 'Ana' });

  // Had the answer been cached during the save, it would already stand first in this list, and the
  // comparison below would fail.
  told.push('the form');
  preparation.follow({ state: 'ready' });
  await vi.waitFor(() => expect(told).toEqual(['the form', 'the answer']));
});
