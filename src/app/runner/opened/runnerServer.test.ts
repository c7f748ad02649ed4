/*
 * Checks when a changed answer counts as saved, using a fake server that gives status 200 to every
 * request. The content decides: without a usable answer in the first response, the list of answers
 * is requested, and the change fails if that is unusable too.
 */
import { expect, test } from 'vitest';
import { FakeServer, openTab, sampleSession, stubBrowser } from '../../../client/testBrowser';

const answer = { id: 'a1', pergunta_id: 'q1', valor_texto: 'Maria' };
const [list, changed] = ['/execucoes/e1/respostas', '/execucoes/e1/respostas/a1'];

test.each([
  ['saved if the server returns it', { data: answer }, {}, 'a1', [changed]],
  ['saved if the server returns nothing, but lists answers', {}, { data: [answer] }, 'a1', [changed, list]],
  [
    'unsaved if a Wi-Fi login page responds with status 200',
    { success: true },
    { success: true },
    'ERR_NETWORK',
    [changed, list],
  ],
])('a changed answer counts as %s', async (_, response, answers, outcome, requests) => {
  stubBrowser();
  const server = new FakeServer();
  server.overrideResponse = (path) => ({ status: 200, data: path === list ? answers : response });
  (await openTab()).SessionStore.set(sampleSession());
  // Imported only now, so that the module loads with the stubbed browser and the session in place.
  const { runnerServer } = await import('./runnerServer');
  const change = runnerServer.changeAnswer('e1', 'a1', { pergunta_id: 'q1', valor_texto: 'Maria' });
  // Reduces both outcomes to one string: the id on success, the error's code on rejection.
  expect(
    await change.then(
      ({ id }) => id,
      ({ code }) => code,
    ),
  ).toBe(outcome);
  expect(server.log).toEqual(requests.map((path) => `${path} 0`));
});
