/*
 * Checks the life of an offline grant on a simulated phone: which grants are accepted, how a
 * challenge is answered, when a grant ends and what revoking leaves behind. `createTestPhone()`
 * returns a function that starts the app, and calling that again stands for a restart with the
 * same disk. Most outcomes are observed through `vault.unlock`, which needs a valid stored grant.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { DAY } from '../../backend/clock';
import { OfflineGrantSigner } from '../../backend/offlineGrants';
import { ana, challengeWith, createTestPhone } from './testPhone';

afterEach(() => {
  // A faked date would otherwise carry over into the following tests.
  vi.useRealTimers();
});

describe('offline grant', () => {
  // Each case changes one property of an otherwise valid grant, so a rejection can be traced to
  // that property.
  it.each([
    ['signed with another key', { signer: new OfflineGrantSigner('https://api.tovalin.example') }],
    ['issued by another server', { signer: new OfflineGrantSigner('https://api-dev.tovalin.example') }],
    ['issued for another phone', { work: { device_id: 'f'.repeat(64) } }],
  ])('rejects a forged or foreign offline grant: %s', async (_, wrong) => {
    const { authorization, grantFor, vault } = createTestPhone()();
    const grant = await grantFor(ana, wrong);
    await expect(authorization.updateAuthorization({ serverId: ana.serverId, grant })).rejects.toMatchObject({
      code: 'OFFLINE_AUTHORIZATION_UNAVAILABLE',
    });
    // The refused grant must not have been stored either.
    await expect(vault.unlock(ana)).rejects.toMatchObject({ code: 'OFFLINE_AUTHORIZATION_UNAVAILABLE' });
  });

  it('signs the server’s challenge only once, and only if the phone has requested it', async () => {
    const { authorization } = createTestPhone()();
    const nonce = String((await authorization.beginAuthorization(ana)).nonce);
    const prove = (challenge: string) =>
      authorization.proveAuthorization({ serverId: ana.serverId, challenge });
    // This failure must not use up the nonce, as the next call still needs it.
    await expect(prove(challengeWith('another'))).rejects.toMatchObject({
      code: 'OFFLINE_CHALLENGE_INVALID',
    });
    expect(await prove(challengeWith(nonce))).toMatchObject({ challengeId: 'challenge-1' });
    await expect(prove(challengeWith(nonce))).rejects.toMatchObject({ code: 'OFFLINE_CHALLENGE_INVALID' });
  });

  it('the offline grant ends after seven days, or if the phone’s clock is set back', async () => {
    // Only `Date` is faked, so real timers go on and asynchronous work can finish.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T08:00:00Z') });
    const { enrol, vault } = createTestPhone()();
    await enrol(ana);
    vi.setSystemTime(Date.now() + 6 * DAY);
    expect(await vault.unlock(ana)).toMatchObject({ usuarioId: 'ana', permissions: ['EXECUCOES_RESPONDER'] });

    // This is day 4, well within the seven days. Only the time remembered by the unlock on day 6
    // shows that the clock went back.
    vi.setSystemTime(Date.now() - 2 * DAY);
    await expect(vault.unlock(ana)).rejects.toMatchObject({ code: 'TIME_UNTRUSTED_REVALIDATE_ONLINE' });
    await enrol(ana);
    await vault.unlock(ana);

    // Exactly seven days after the second enrolment, the grant is already over.
    vi.setSystemTime(Date.now() + 7 * DAY);
    await expect(vault.unlock(ana)).rejects.toMatchObject({ code: 'OFFLINE_AUTHORIZATION_EXPIRED' });
  });

  it('revoking the offline grant while the vault is opening locks it, but deletes no data', async () => {
    const { authorization, enrol, transaction, vault } = createTestPhone()();
    await enrol(ana);
    await transaction(ana, ({ put }) => put('answer', '1'));
    // Deliberately not awaited, so that the revocation overlaps with it. Whether this unlock
    // succeeds is left open; what counts is the state afterwards.
    const unlock = vault.unlock(ana).catch(() => {});
    await authorization.revokeIdentity(ana);
    await unlock;
    await expect(vault.unlock(ana)).rejects.toMatchObject({ code: 'OFFLINE_AUTHORIZATION_UNAVAILABLE' });
    await enrol(ana);
    expect(await transaction(ana, ({ get }) => get('answer'))).toBe('1');
  });

  it('reopening the vault doesn’t ask for the screen lock again, even after a restart of the app', async () => {
    const start = createTestPhone();
    const phone = start();
    await phone.enrol(ana);
    phone.screenLock.refusesNext = true;
    await expect(phone.vault.unlock(ana)).rejects.toMatchObject({
      code: 'DEVICE_AUTHENTICATION_CANCELLED_OR_FAILED',
    });
    await phone.vault.unlock(ana);
    await phone.vault.unlock(ana);
    // One refused request and one granted; the third unlock didn't ask.
    expect(phone.screenLock.timesAsked).toBe(2);

    const restarted = start();
    await restarted.vault.unlock(ana);
    expect(restarted.screenLock.timesAsked).toBe(0);
  });
});
