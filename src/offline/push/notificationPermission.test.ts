/*
 * Checks when the user is asked for the notification permission, and what the caller gets back
 * when not asked. The phone's request would grant the permission unless a test makes it fail, so a
 * "denied" from an undecided phone shows that no request succeeded. Repeated calls with the same
 * scope stand for later sign-ins of one user.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { stubBrowser } from '../../client/testBrowser';
import { requestNotificationPermissionOnce } from './notificationPermission';

const here = { serverId: 'server', empresaId: 'portal', usuarioId: 'ana' };

function undecidedPhone(status = 'prompt') {
  return {
    getNotificationPermissionStatus: vi.fn(async () => ({ status })),
    requestNotificationPermission: vi.fn(async () => ({ status: 'granted' as const })),
  };
}

/**
 * Each call gets its own onSettled, so a test can tell which request triggered it.
 */
const asking = () => ({ isStale: () => false, onSettled: vi.fn(async () => {}) });

beforeEach(() => stubBrowser());

test('asks each user once in each Portal whether notifications may be shown', async () => {
  const phone = undecidedPhone();
  const first = asking();
  expect(await requestNotificationPermissionOnce(phone, here, first)).toBe('granted');
  expect(first.onSettled).toHaveBeenCalledOnce();

  const second = asking();
  // The phone still reports "prompt", but the one request for this user and Portal is used up.
  expect(await requestNotificationPermissionOnce(phone, here, second)).toBe('denied');
  expect(second.onSettled).not.toHaveBeenCalled();
  // The other Portal counts separately, which brings the requests to two.
  await requestNotificationPermissionOnce(phone, { ...here, empresaId: 'outro' }, asking());
  expect(phone.requestNotificationPermission).toHaveBeenCalledTimes(2);
});

test.each([
  ['prompt-with-rationale', 'granted', 1],
  ['denied', 'denied', 0],
])('for the permission "%s", returns "%s" and asks the user %i times', async (state, result, timesAsked) => {
  const phone = undecidedPhone(state);
  expect(await requestNotificationPermissionOnce(phone, here, asking())).toBe(result);
  expect(phone.requestNotificationPermission).toHaveBeenCalledTimes(timesAsked);
});

test('asks a user who has just signed out for the notification permission only after the next sign-in', async () => {
  const phone = undecidedPhone();
  // A stale call must not use up the user's single request, or the next one would stay silent.
  await requestNotificationPermissionOnce(phone, here, { ...asking(), isStale: () => true });
  expect(phone.requestNotificationPermission).not.toHaveBeenCalled();
  await requestNotificationPermissionOnce(phone, here, asking());
  expect(phone.requestNotificationPermission).toHaveBeenCalledOnce();
});

test('asks for the notification permission only once, even after an error and if localStorage is full', async () => {
  localStorage.setItem = () => {
    throw new DOMException('full', 'QuotaExceededError');
  };
  const phone = undecidedPhone();
  // Only the first request fails; a second would be granted. The repeated "denied" therefore shows
  // that the failed attempt counts, even though it couldn't be stored.
  phone.requestNotificationPermission.mockRejectedValueOnce(new Error('closed'));
  expect(await requestNotificationPermissionOnce(phone, here, asking())).toBe('denied');
  expect(await requestNotificationPermissionOnce(phone, here, asking())).toBe('denied');
  expect(phone.requestNotificationPermission).toHaveBeenCalledOnce();
});
