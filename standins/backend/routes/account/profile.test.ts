/*
 * Tests photo, password change and first password through the HTTP routes, with a new test server
 * for each test. Refused requests come before or between successful ones, to show that they change
 * nothing: the photo, the sessions and the link must survive them.
 */
import sharp from 'sharp';
import { expect, it } from 'vitest';
import type { Profile } from '../../../../src/client/records/account';
import { DAY } from '../../clock';
import { getAccountByEmail } from '../../data/backendData';
import { SAMPLE_PASSWORD } from '../../sample/people/roster';
import { startTestServer } from '../../testing/testServer';
import { hashToken } from '../../tokens';

/**
 * Returns the sharp pipeline without encoding it, so that a caller can choose WebP or PNG for the
 * same image.
 */
const picture = (width: number, height: number) =>
  sharp({ create: { width, height, channels: 3, background: '#0f766e' } });

function upload(field: string, bytes: Buffer): { body: FormData } {
  const body = new FormData();
  // always declared as WebP, as the server must check only the bytes
  body.append(field, new File([new Uint8Array(bytes)], 'foto.webp', { type: 'image/webp' }));
  return { body };
}

it('refuses a profile photo that isn’t a square WebP image, and keeps the former photo', async () => {
  const { call, signIn } = await startTestServer();
  const as = await signIn('joao@sabia.example');
  const send = (bytes: Buffer) => call<Profile>('PUT /auth/me/foto', { as, ...upload('foto', bytes) });
  const photo = await picture(512, 512).webp().toBuffer();

  const first = await send(photo);
  const second = await send(photo);
  // Even the same bytes count as a new photo, so the time in `foto_updated_at` must change.
  expect(second.data.foto_updated_at).not.toBe(first.data.foto_updated_at);
  // One rule is broken at a time: the format, the equal sides, the minimum of 512 pixels, and
  // again the format with a file that isn't a bitmap.
  for (const refused of [
    await picture(512, 512).png().toBuffer(),
    await picture(512, 600).webp().toBuffer(),
    await picture(500, 500).webp().toBuffer(),
    Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="512" height="512"/>'),
  ]) {
    expect(await send(refused)).toMatchObject({ status: 422 });
  }
  // Read after the refusals, so equal bytes prove that none of them replaced the photo.
  const shown = await call<Buffer>(`GET ${second.data.foto_url as '/'}`, { as });
  expect(shown.data.equals(photo)).toBe(true);
  expect(shown.headers.get('content-type')).toBe('image/webp');

  const removed = await call('DELETE /auth/me/foto', { as });
  expect(removed.data).toMatchObject({ foto_url: null, foto_updated_at: null });
  expect(await call('GET /auth/me/foto', { as })).toMatchObject({ status: 404 });
});

it('users can change their password only with the current one, and are then signed out everywhere', async () => {
  const { call, signIn } = await startTestServer();
  const [here, elsewhere] = [await signIn('roberto@ipe.example'), await signIn('roberto@ipe.example')];
  // The confirmation repeats the new password unless a call passes another one.
  const change = (senha_atual: string, nova_senha: string, confirmar_nova_senha = nova_senha) =>
    call('PUT /auth/me/password', { as: here, body: { senha_atual, nova_senha, confirmar_nova_senha } });

  expect(await change('errada', 'caju-manga-22')).toMatchObject({ status: 422 });
  // Words alone don't meet this account's policy, though the next test accepts `caju com manga`
  // under that user's policy.
  expect(await change(SAMPLE_PASSWORD, 'sem numeros aqui')).toMatchObject({ status: 422 });
  expect(await change(SAMPLE_PASSWORD, 'caju-manga-22', 'caju-manga-23')).toMatchObject({ status: 422 });
  // Three failed attempts have not ended the other session.
  expect(await call('GET /auth/me', { as: elsewhere })).toMatchObject({ status: 200 });

  expect((await change(SAMPLE_PASSWORD, 'caju-manga-22')).status).toBeLessThan(300);
  expect(await call('GET /auth/me', { as: here })).toMatchObject({ status: 401 });
  expect(await call('GET /auth/me', { as: elsewhere })).toMatchObject({ status: 401 });
  const login = (senha: string) =>
    call('POST /auth/login', { body: { email: 'roberto@ipe.example', senha } });
  expect(await login(SAMPLE_PASSWORD)).toMatchObject({ status: 401 });
  expect(await login('caju-manga-22')).toMatchObject({ status: 200 });
});

it('a link to set the first password works only once, but stays valid if the password is too short', async () => {
  const { backend, call, advanceClock } = await startTestServer();
  const { id: usuario_id } = getAccountByEmail(backend.data, 'camila@sabia.example');
  // Stores the link directly, under the token's hash, so that the test knows the plain token.
  const giveLink = (token: string) =>
    backend.data.oneTimeTokens.set(hashToken(token), {
      para: 'DEFINIR_SENHA',
      usuario_id,
      valido_ate: Date.now() + DAY,
    });
  const define = (token: string, nova_senha: string) =>
    call('POST /auth/definir-senha', { body: { token, nova_senha } });

  giveLink('um');
  giveLink('dois');
  expect((await call('GET /auth/validar-token-senha?token=um')).data).toMatchObject({
    email: 'camila@sabia.example',
    password_requirements: { min_length: 8, max_utf8_bytes: 72 },
  });
  // Five characters are fewer than the minimum of 8. The refusal must not use up the link, which
  // the next line needs.
  expect(await define('um', 'curta')).toMatchObject({ status: 422 });
  expect((await define('um', 'caju com manga')).status).toBeLessThan(300);
  // the new password has also revoked the second link
  for (const token of ['um', 'dois', 'outro']) {
    expect(await define(token, 'caju com manga')).toMatchObject({ status: 422 });
  }
  giveLink('tres');
  // The link was valid for a day, so its time is up now.
  advanceClock(DAY);
  expect(await call('GET /auth/validar-token-senha?token=tres')).toMatchObject({ status: 422 });
});
