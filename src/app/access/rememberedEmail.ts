import { serverScopedKey } from '../../boot/selectedServer';

/** On the phone each server remembers its own. */
export const REMEMBERED_EMAIL_KEY = serverScopedKey('tovalin:rememberedEmail');

export function readRememberedEmail(): string {
  try {
    return localStorage.getItem(REMEMBERED_EMAIL_KEY) ?? '';
  } catch {
    // a browser may forbid storage altogether
    return '';
  }
}

/** An empty address forgets the one that was kept. */
export function rememberEmail(email: string): void {
  const trimmed = email.trim();
  try {
    if (trimmed) localStorage.setItem(REMEMBERED_EMAIL_KEY, trimmed);
    else localStorage.removeItem(REMEMBERED_EMAIL_KEY);
  } catch {
    // a storage that is full or forbidden keeps nobody from trying to sign in
  }
}
