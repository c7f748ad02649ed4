import { type QueryFunctionContext, useQuery, useQueryClient } from '@tanstack/react-query';
import { getServerCatalogue, serverScope } from '../../../boot/selectedServer';
import { ApiClient } from '../../../client/apiClient';
import { KeyedQueue } from '../../../client/keyedQueue';
import { responseData } from '../../../client/responses';
import { SessionStore } from '../../../client/session/sessionStore';
import { orNull, record, unchecked } from '../../../text/data/schema';
import {
  markPreferenceUnsent,
  readLegacyPreference,
  readLocalPreference,
  readUnsentPreference,
  type UiPreferenceOptions,
  uiPreferenceServerPath,
  uiPreferenceStorageKey,
  writeLocalPreference,
} from './uiPreferences';

const storedPreference = orNull(record({ valor: unchecked }));

/** The user's own value; null if there is none, or none that is usable. */
type StoredPreference<Value> = { value: Value } | null;

const UPLOAD_DEBOUNCE = 250;
const debounceTimers = new Map<string, ReturnType<typeof setTimeout>>();
/** Uploads the changes of a preference one after another, so that a slow request can't overwrite a later change. */
const writes = new KeyedQueue();

/**
 * Adds the server's id in the Android app, which may use several servers. Removes `legacyKeys`, as the app has no
 * values of earlier versions.
 */
function withServerId<Value>(options: UiPreferenceOptions<Value>): UiPreferenceOptions<Value> {
  const catalogue = getServerCatalogue();
  if (!catalogue) return options;
  const context = { ...options.context, serverId: serverScope(catalogue.selected) };
  return { ...options, context, legacyKeys: [] };
}

/**
 * Debounced upload of a preference; null resets it. The upload continues if the screen closes, but stops when the
 * session ends: it would then change another user's preference.
 */
function schedulePreferenceUpload<Value>(
  options: UiPreferenceOptions<Value>,
  key: string,
  path: string,
  valor: Value | null,
) {
  const { userId, empresaId } = options.context;
  markPreferenceUnsent(options, true);
  clearTimeout(debounceTimers.get(key));
  async function send() {
    // a newer change has replaced this one
    if (debounceTimers.get(key) !== timer) return;
    debounceTimers.delete(key);
    const user = SessionStore.get()?.user;
    if (user?.id !== userId || user?.empresa_id !== empresaId) return;
    try {
      await (valor === null ? ApiClient.delete(path) : ApiClient.put(path, { valor }));
      if (!debounceTimers.has(key)) markPreferenceUnsent(options, false);
    } catch {
      // no error message: the value stays on the screen, and is uploaded when the user next opens this screen
    }
  }
  const timer = setTimeout(() => writes.runAfterPreviousTasks(key, send), UPLOAD_DEBOUNCE);
  debounceTimers.set(key, timer);
}

/**
 * Returns a preference's value, a function to set it (to a value, or by a function of the present one), and a function
 * to reset it.
 */
export function useUiPreference<Value>(
  requested: UiPreferenceOptions<Value>,
): [Value, (next: Value | ((shown: Value) => Value)) => void, () => void] {
  const options = withServerId(requested);
  const queryClient = useQueryClient();
  const key = uiPreferenceStorageKey(options);
  const path = uiPreferenceServerPath(options.screen, options.preference);
  const queryKey = ['ui-preferences', key, path];

  async function loadPreference({ signal }: QueryFunctionContext): Promise<StoredPreference<Value>> {
    if (!key || !path) return null;
    const unsent = readUnsentPreference(options);
    if (unsent) {
      if (!debounceTimers.has(key)) schedulePreferenceUpload(options, key, path, unsent.value);
      return unsent.value === null ? null : { value: unsent.value };
    }
    const response = await responseData(ApiClient.get(path, { signal }), storedPreference);
    const stored = response?.valor ?? null;
    const value = stored === null ? readLegacyPreference(options) : options.validate(stored);
    writeLocalPreference(options, value);
    if (value === null) return null;
    // migrated from an earlier version: the server doesn't have it yet
    if (stored === null) schedulePreferenceUpload(options, key, path, value);
    return { value };
  }

  const query = useQuery({
    queryKey,
    queryFn: loadPreference,
    enabled: key !== null && path !== null,
    // avoids a re-render if the user has no value on the server
    placeholderData: null,
    // a refetch could rearrange the screen while the user works on it
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });

  function getShownValue(arranged: StoredPreference<Value> | undefined): Value {
    if (arranged) return arranged.value;
    return query.isError ? readLocalPreference(options) : options.fallback;
  }

  /** Cancels the request in flight, as its response would overwrite the user's change. */
  function setShownPreference(arranged: StoredPreference<Value>) {
    queryClient.cancelQueries({ queryKey });
    queryClient.setQueryData(queryKey, arranged);
  }

  function setValue(next: Value | ((shown: Value) => Value)) {
    const shown = getShownValue(queryClient.getQueryData<StoredPreference<Value>>(queryKey));
    const value = typeof next === 'function' ? (next as (shown: Value) => Value)(shown) : next;
    setShownPreference({ value });
    writeLocalPreference(options, value);
    if (key && path) schedulePreferenceUpload(options, key, path, value);
  }

  function reset() {
    setShownPreference(null);
    writeLocalPreference(options, null);
    if (key && path) schedulePreferenceUpload(options, key, path, null);
  }

  return [getShownValue(query.data), setValue, reset];
}
