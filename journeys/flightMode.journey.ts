/*
 * Sends one request by fetch and one by XMLHttpRequest from the simulated phone, and checks that
 * switching on flight mode fails both while they wait and that the mode outlasts a restart.
 */
import { expect, test } from './harness';

test('the simulated phone’s flight mode makes pending requests fail, and stays on after a restart of the app', async ({
  phone,
  backend,
}) => {
  await phone.open();
  const held = backend.interference.holdResponse('GET /health', 2);
  // Left without an await, since the promise settles only after flight mode has cut both held
  // requests.
  const outcomes = phone.page.evaluate(async () => {
    const address = `${window.tovalinPhoneSetup.servers[0]?.apiUrl}/health`;
    const viaFetch = fetch(address).then(
      () => 'response',
      (failure: Error) => failure.name,
    );
    const viaXhr = new Promise((resolve) => {
      const request = new XMLHttpRequest();
      request.open('GET', address);
      for (const outcome of ['load', 'error', 'abort']) {
        request.addEventListener(outcome, () => resolve(outcome));
      }
      request.send();
    });
    return Promise.all([viaFetch, viaXhr]);
  });
  await held.arrived;
  await phone.setFlightMode(true);
  expect(await outcomes).toEqual(['TypeError', 'error']);

  await phone.killAndReopen();
  expect(await phone.page.evaluate(() => navigator.onLine)).toBe(false);
});
