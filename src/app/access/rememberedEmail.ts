import { serverScopedKey } from '../../boot/selectedServer';

/** In the Android app, each server has its own key. */
export const REMEMBERED_EMAIL_KEY = serverScopedKey('tovalin:rememberedEmail');

export function readRememberedEmail(): string {
  try {
    return localStorage.getItem(REMEMBERED_EMAIL_KEY) ?? '';
  } catch {
    // browsers may block local storage
    return '';
  }
}

/** An empty address removes the stored one. */
export function rememberEmail(email: string): void {
  const trimmed = email.trim();
  try {
    if (trimmed) localStorage.setItem(REMEMBERED_EMAIL_KEY, trimmed);
    else localStorage.removeItem(REMEMBERED_EMAIL_KEY);
  } catch {
    // users can sign in even if the storage is full or blocked
  }
}
