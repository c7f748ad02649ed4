/**
 * How people arrange their screens (columns, widths, filters), kept for each server, user and Portal. The
 * server's copy is the one that counts, since it follows the user to other devices; this browser's copy stands
 * in for it when the server can't be asked.
 */

export interface UiPreferenceContext {
  userId?: string;
  empresaId?: string;
  serverId?: string;
}

/** Which preference of which screen, and whose. */
export interface UiPreferenceName {
  context: UiPreferenceContext;
  screen: string;
  preference: string;
}

export interface UiPreferenceOptions<Value> extends UiPreferenceName {
  fallback: Value;
  /** A usable value out of whatever was stored, or null. */
  validate: (stored: unknown) => Value | null;
  /** Where earlier versions kept the value in this browser. */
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

function readStored<Value>(key: string, validate: UiPreferenceOptions<Value>['validate']): Value | null {
  const text = localStorage.getItem(key);
  if (text === null) return null;
  let stored: unknown = text;
  try {
    stored = JSON.parse(text);
  } catch {
    // the oldest versions stored plain words
  }
  return validate(stored);
}

/** What an earlier version left in this browser; null without a usable value. */
export function readLegacyPreference<Value>(options: UiPreferenceOptions<Value>): Value | null {
  const { legacyKeys = [], validate } = options;
  try {
    for (const key of legacyKeys) {
      const value = readStored(key, validate);
      if (value !== null) return value;
    }
  } catch {
    // without a storage there is nothing to take over
  }
  return null;
}

export function readLocalPreference<Value>(options: UiPreferenceOptions<Value>): Value {
  const key = uiPreferenceStorageKey(options);
  if (!key) return options.fallback;
  try {
    return readStored(key, options.validate) ?? readLegacyPreference(options) ?? options.fallback;
  } catch {
    return options.fallback;
  }
}

/** Null removes the copy. */
export function writeLocalPreference<Value>(options: UiPreferenceOptions<Value>, value: Value | null): void {
  const key = uiPreferenceStorageKey(options);
  if (!key) return;
  try {
    if (value === null) localStorage.removeItem(key);
    else localStorage.setItem(key, JSON.stringify(value));
    for (const legacyKey of options.legacyKeys ?? []) localStorage.removeItem(legacyKey);
  } catch {
    // full or refused: the server still has the value
  }
}

const unsentMark = (options: UiPreferenceName) => `${uiPreferenceStorageKey(options)}:unsent`;

/** Noted with each change, until the server has it: whoever reloads the page at once finds what they chose. */
export function noteUnsentPreference(options: UiPreferenceName, isUnsent: boolean): void {
  try {
    if (isUnsent) localStorage.setItem(unsentMark(options), 'true');
    else localStorage.removeItem(unsentMark(options));
  } catch {
    // full or refused: it is sent in a moment all the same
  }
}

/** The change that the server hasn't got; its value is null when the person has taken their arrangement back. */
export function readUnsentPreference<Value>(
  options: UiPreferenceOptions<Value>,
): { value: Value | null } | null {
  const key = uiPreferenceStorageKey(options);
  try {
    if (!key || localStorage.getItem(unsentMark(options)) === null) return null;
    return { value: readStored(key, options.validate) };
  } catch {
    return null;
  }
}

interface ContextualParams {
  context: UiPreferenceContext;
  screen: string;
  params: URLSearchParams;
  /** The filters that mean something to one user in one Portal only. */
  contextualKeys: string[];
}

/**
 * Drops from an address the filters that belong to the user or Portal who last opened the screen in this tab.
 * `changed` tells the screen to replace its address.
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
    // nobody can be told apart without a storage
    changed = false;
  }
  return { params: cleaned, changed };
}
