import { expect, test } from './harness';

test('a request on its way fails with the connection, and a restart does not bring it back', async ({
  phone,
  backend,
}) => {
  await phone.open();
  const held = backend.interference.holdAnswer('GET /health');
  const outcome = phone.page.evaluate(() =>
    fetch(`${window.tovalinPhoneSetup.servers[0]?.apiUrl}/health`).then(
      () => 'answer',
      (failure: Error) => failure.name,
    ),
  );
  await held.arrived;
  await phone.flightMode(true);
  expect(await outcome).toBe('TypeError');

  await phone.killAndReopen();
  expect(await phone.page.evaluate(() => navigator.onLine)).toBe(false);
});
