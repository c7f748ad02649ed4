import { type QueryFunctionContext, useQuery, useQueryClient } from '@tanstack/react-query';
import { getServerCatalogue, serverScope } from '../../../boot/selectedServer';
import { ApiClient } from '../../../client/apiClient';
import { KeyedQueue } from '../../../client/keyedQueue';
import { responseData } from '../../../client/responses';
import { SessionStore } from '../../../client/session/sessionStore';
import { orNull, record, unchecked } from '../../../text/data/schema';
import {
  noteUnsentPreference,
  readLegacyPreference,
  readLocalPreference,
  readUnsentPreference,
  type UiPreferenceOptions,
  uiPreferenceServerPath,
  uiPreferenceStorageKey,
  writeLocalPreference,
} from './uiPreferences';

const storedPreference = orNull(record({ valor: unchecked }));

/** What the user arranged; null when they never did, or nothing usable was stored. */
type Arranged<Value> = { value: Value } | null;

const SEND_DELAY = 250;
const waitingWrites = new Map<string, ReturnType<typeof setTimeout>>();
/** An earlier arrangement that is slow on its way must not arrive after a later one. */
const writes = new KeyedQueue();

/** The Android app keeps apart what belongs to different servers, and never had earlier versions. */
function onThisDevice<Value>(options: UiPreferenceOptions<Value>): UiPreferenceOptions<Value> {
  const catalogue = getServerCatalogue();
  if (!catalogue) return options;
  const context = { ...options.context, serverId: serverScope(catalogue.selected) };
  return { ...options, context, legacyKeys: [] };
}

/**
 * Sends the last of a burst of changes; null takes the arrangement back. The wait outlives the screen, but not the
 * session: the same path means another preference once somebody else is signed in.
 */
function sendSoon<Value>(
  options: UiPreferenceOptions<Value>,
  key: string,
  path: string,
  valor: Value | null,
) {
  const { userId, empresaId } = options.context;
  noteUnsentPreference(options, true);
  clearTimeout(waitingWrites.get(key));
  async function send() {
    // another change has come while the one before was on its way
    if (waitingWrites.get(key) !== timer) return;
    waitingWrites.delete(key);
    const user = SessionStore.get()?.user;
    if (user?.id !== userId || user?.empresa_id !== empresaId) return;
    try {
      await (valor === null ? ApiClient.delete(path) : ApiClient.put(path, { valor }));
      if (!waitingWrites.has(key)) noteUnsentPreference(options, false);
    } catch {
      // nobody wants to be told: the arrangement stays on their screen, and goes out with the next visit
    }
  }
  const timer = setTimeout(() => writes.run(key, send), SEND_DELAY);
  waitingWrites.set(key, timer);
}

/** A preference as [the value shown, set (a value, or a function of the value shown), reset]. */
export function useUiPreference<Value>(
  requested: UiPreferenceOptions<Value>,
): [Value, (next: Value | ((shown: Value) => Value)) => void, () => void] {
  const options = onThisDevice(requested);
  const queryClient = useQueryClient();
  const key = uiPreferenceStorageKey(options);
  const path = uiPreferenceServerPath(options.screen, options.preference);
  const queryKey = ['ui-preferences', key, path];

  async function load({ signal }: QueryFunctionContext): Promise<Arranged<Value>> {
    if (!key || !path) return null;
    const unsent = readUnsentPreference(options);
    if (unsent) {
      if (!waitingWrites.has(key)) sendSoon(options, key, path, unsent.value);
      return unsent.value === null ? null : { value: unsent.value };
    }
    const told = await responseData(ApiClient.get(path, { signal }), storedPreference);
    const stored = told?.valor ?? null;
    const value = stored === null ? readLegacyPreference(options) : options.validate(stored);
    writeLocalPreference(options, value);
    if (value === null) return null;
    // taken over from an earlier version: the server doesn't know it yet
    if (stored === null) sendSoon(options, key, path, value);
    return { value };
  }

  const query = useQuery({
    queryKey,
    queryFn: load,
    enabled: key !== null && path !== null,
    // so that the response draws nothing anew for those who have arranged nothing
    placeholderData: null,
    // an arrangement must not change under somebody's hands
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });

  function shownValue(arranged: Arranged<Value> | undefined): Value {
    if (arranged) return arranged.value;
    return query.isError ? readLocalPreference(options) : options.fallback;
  }

  /** A response that is still under way would be older than the user's own change: it is dropped. */
  function show(arranged: Arranged<Value>) {
    queryClient.cancelQueries({ queryKey });
    queryClient.setQueryData(queryKey, arranged);
  }

  function setValue(next: Value | ((shown: Value) => Value)) {
    const shown = shownValue(queryClient.getQueryData<Arranged<Value>>(queryKey));
    const value = typeof next === 'function' ? (next as (shown: Value) => Value)(shown) : next;
    show({ value });
    writeLocalPreference(options, value);
    if (key && path) sendSoon(options, key, path, value);
  }

  function reset() {
    show(null);
    writeLocalPreference(options, null);
    if (key && path) sendSoon(options, key, path, null);
  }

  return [shownValue(query.data), setValue, reset];
}
