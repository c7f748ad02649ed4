/*
 * Tests the backend's own test tools against a running server. The first test plans faults, sends
 * requests one after another, and compares what the client receives with what was stored and
 * logged. The second expires one user's access tokens while another user stays signed in.
 */
import { expect, it } from 'vitest';
import { startTestServer } from './testServer';

it('simulates each planned failure, such as a lost response, for exactly one matching request', async () => {
  const { backend, call, signIn } = await startTestServer();
  const session = await signIn('thiago@sabia.example');
  const create = (nome: string) =>
    call('POST /itens/categorias', { as: session, body: { nome, ativo: true } }).then(
      ({ status }) => status,
      () => 'no response',
    );
  const { interference, log } = backend;
  const categories = () => [
    ...(backend.data.portals.get(session.user.empresa_id)?.categorias_itens.values() ?? []),
  ];
  const made = () => categories().flatMap(({ nome }) => (nome.startsWith('Novo') ? [nome] : []));
  log.clear();

  interference.refuse('POST /itens/*', 503, 'UNAVAILABLE');
  interference.loseResponse('POST /itens/*');
  interference.repeat('POST /itens/*');
  // The requests must run in this order, as each uses up the first fault that is left: A is
  // refused, B loses its response, C is repeated and D meets none.
  expect([
    await create('Novo A'),
    await create('Novo B'),
    await create('Novo C'),
    await create('Novo D'),
  ]).toEqual([503, 'no response', 201, 201]);
  // A was never handled, B was stored although its response got lost, and C was stored twice.
  expect(made()).toEqual(['Novo B', 'Novo C', 'Novo C', 'Novo D']);

  const held = interference.holdResponse('POST /itens/*');
  const response = create('Novo E');
  await held.arrived;
  expect(made()).toContain('Novo E');
  // The other request has time for a full round trip, so it wins the race only if the response is
  // really held.
  expect(await Promise.race([response, call('GET /health').then(() => 'still waiting')])).toBe(
    'still waiting',
  );
  held.release();
  expect(await response).toBe(201);

  // The refused request has no user, as its token was never checked. The other four are B, C, D
  // and E: the repeated C is logged once, and B has its status despite the lost response.
  expect(log.matching('POST /itens/categorias').map(({ status, user }) => [status, user])).toEqual([
    [503, null],
    ...Array(4).fill([201, 'thiago@sabia.example']),
  ]);
});

it('tests can make the access tokens of one user expire without affecting other users', async () => {
  const { backend, call, signIn } = await startTestServer();
  const [joao, luana] = [await signIn('joao@sabia.example'), await signIn('luana@sabia.example')];
  backend.expireAccessTokens('joao@sabia.example');
  expect(await call('GET /auth/me', { as: joao })).toMatchObject({ code: 'ACCESS_TOKEN_INVALID' });
  expect(await call('GET /auth/me', { as: luana })).toMatchObject({ status: 200 });
  const { refresh_token } = joao;
  expect(await call('POST /auth/refresh', { body: { refresh_token } })).toMatchObject({ status: 200 });
});
