/**
 * How users arrange their screens (columns, widths, filters), stored for each server, user and Portal. The server's
 * copy takes precedence, as it follows the user to other devices; the browser's copy is used if the server can't be
 * reached.
 */

export interface UiPreferenceContext {
  userId?: string;
  empresaId?: string;
  serverId?: string;
}

/** Identifies a preference by its owner, screen and name. */
export interface UiPreferenceName {
  context: UiPreferenceContext;
  screen: string;
  preference: string;
}

export interface UiPreferenceOptions<Value> extends UiPreferenceName {
  fallback: Value;
  /** Returns the stored value if it is usable, otherwise null. */
  validate: (stored: unknown) => Value | null;
  /** `localStorage` keys under which earlier versions stored the value. */
  legacyKeys?: string[];
}

const isBlank = (text: string | undefined) => !text?.trim();

export function uiPreferenceOwnerKey({ userId, empresaId, serverId }: UiPreferenceContext): string | null {
  if (isBlank(userId) || isBlank(empresaId)) return null;
  const owner = `${userId}:${empresaId}`;
  return serverId ? `server=${encodeURIComponent(serverId)}:${owner}` : owner;
}

export function uiPreferenceStorageKey({ context, screen, preference }: UiPreferenceName): string | null {
  const owner = uiPreferenceOwnerKey(context);
  if (!owner || isBlank(screen) || isBlank(preference)) return null;
  return `tovalin.ui.v2:${owner}:${screen}:${preference}`;
}

export function uiPreferenceServerPath(screen: string, preference: string): string | null {
  if (isBlank(screen) || isBlank(preference)) return null;
  return `/ui-preferences/${encodeURIComponent(screen)}/${encodeURIComponent(preference)}`;
}

function readStoredPreference<Value>(
  key: string,
  validate: UiPreferenceOptions<Value>['validate'],
): Value | null {
  const text = localStorage.getItem(key);
  if (text === null) return null;
  let stored: unknown = text;
  try {
    stored = JSON.parse(text);
  } catch {
    // the oldest versions stored plain text instead of JSON
  }
  return validate(stored);
}

/** Returns the value that an earlier version stored in this browser, or null. */
export function readLegacyPreference<Value>(options: UiPreferenceOptions<Value>): Value | null {
  const { legacyKeys = [], validate } = options;
  try {
    for (const key of legacyKeys) {
      const value = readStoredPreference(key, validate);
      if (value !== null) return value;
    }
  } catch {
    // storage is blocked, so there is nothing to migrate
  }
  return null;
}

export function readLocalPreference<Value>(options: UiPreferenceOptions<Value>): Value {
  const key = uiPreferenceStorageKey(options);
  if (!key) return options.fallback;
  try {
    return readStoredPreference(key, options.validate) ?? readLegacyPreference(options) ?? options.fallback;
  } catch {
    return options.fallback;
  }
}

/** Stores the browser's copy; null removes it. */
export function writeLocalPreference<Value>(options: UiPreferenceOptions<Value>, value: Value | null): void {
  const key = uiPreferenceStorageKey(options);
  if (!key) return;
  try {
    if (value === null) localStorage.removeItem(key);
    else localStorage.setItem(key, JSON.stringify(value));
    for (const legacyKey of options.legacyKeys ?? []) localStorage.removeItem(legacyKey);
  } catch {
    // storage is full or blocked: the server still has the value
  }
}

const storageKeyOfUnsentMarker = (options: UiPreferenceName) => `${uiPreferenceStorageKey(options)}:unsent`;

/** Marks a change that the server doesn't have yet, so that it isn't lost if the user reloads the page. */
export function markPreferenceUnsent(options: UiPreferenceName, isUnsent: boolean): void {
  try {
    if (isUnsent) localStorage.setItem(storageKeyOfUnsentMarker(options), 'true');
    else localStorage.removeItem(storageKeyOfUnsentMarker(options));
  } catch {
    // storage is full or blocked: the change is uploaded in a moment all the same
  }
}

/**
 * Returns a change that the server doesn't have yet, or null. Its `value` is null if the user has reset the preference.
 */
export function readUnsentPreference<Value>(
  options: UiPreferenceOptions<Value>,
): { value: Value | null } | null {
  const key = uiPreferenceStorageKey(options);
  try {
    if (!key || localStorage.getItem(storageKeyOfUnsentMarker(options)) === null) return null;
    return { value: readStoredPreference(key, options.validate) };
  } catch {
    return null;
  }
}

interface ContextualParams {
  context: UiPreferenceContext;
  screen: string;
  params: URLSearchParams;
  /** Names of the parameters that are only valid for one user in one Portal. */
  contextualKeys: string[];
}

/**
 * Removes filters from a URL if another user or Portal has last opened the screen in this tab. If `changed` is true,
 * the screen must replace its URL.
 */
export function resetContextualParams({ context, screen, params, contextualKeys }: ContextualParams) {
  const cleaned = new URLSearchParams(params);
  const owner = uiPreferenceOwnerKey(context);
  let changed = false;
  if (!owner) return { params: cleaned, changed };
  const marker = `tovalin.ui-context.v1:${screen}`;
  try {
    const lastOwner = sessionStorage.getItem(marker);
    if (lastOwner && lastOwner !== owner) {
      for (const key of contextualKeys) cleaned.delete(key);
      changed = true;
    }
    sessionStorage.setItem(marker, owner);
  } catch {
    // without storage, a change of user can't be noticed
    changed = false;
  }
  return { params: cleaned, changed };
}
