/**
 * Simulates what `@capacitor/core` expects in an Android web view: the list of plugins with their operations, and two
 * functions to call them. Once the app is killed, calls do nothing and never return.
 */
import type { CallLog } from './callLog';
import { ShellFailure } from './failure';
import type { PluginThread } from './pluginThread';

type Listener = (data: unknown) => void;

/** Listeners to the only event of a plugin. */
export class PluginListeners {
  private readonly listeners = new Map<string, Listener>();

  add(listener: Listener): string {
    const callbackId = crypto.randomUUID();
    this.listeners.set(callbackId, listener);
    return callbackId;
  }

  remove(callbackId: string) {
    this.listeners.delete(callbackId);
  }

  /** Returns false if there are no listeners. */
  notify(data: unknown): boolean {
    for (const listener of this.listeners.values()) listener(data);
    return this.listeners.size > 0;
  }
}

export interface ShellPlugin {
  operations: Record<string, (call: never) => Promise<unknown>>;
  /** Checked before each operation: throws if the plugin refuses the call. */
  assertAcceptable?: (call: { serverId?: string }) => void;
  listeners?: PluginListeners;
}

function pluginHeaderOf([name, { operations, listeners }]: [string, ShellPlugin]) {
  const methods = Object.keys(operations).map((operation) => ({ name: operation, rtype: 'promise' }));
  if (listeners) {
    methods.push({ name: 'addListener', rtype: 'callback' }, { name: 'removeListener', rtype: 'promise' });
  }
  return { name, methods };
}

/** Calls and results cross the bridge as JSON text, in which Android leaves out null members. */
function toBridgeValue(value: unknown) {
  const text = JSON.stringify(value, (_, member) => member ?? undefined);
  return text && JSON.parse(text);
}

/** Only these members of an error reach the page. */
function toPageError(failure: unknown) {
  const { message, code } =
    failure instanceof ShellFailure
      ? failure
      : new ShellFailure('NATIVE_OFFLINE_FAILURE_DATA_PRESERVED', String(failure));
  return Object.assign(new Error(message), { code, data: {} });
}

/** `life` is aborted when the app is killed. */
export function installCapacitorBridge(
  plugins: Record<string, ShellPlugin>,
  thread: PluginThread,
  life: AbortSignal,
  calls: CallLog,
) {
  async function run(pluginName: string, operation: string, call: object) {
    const plugin = plugins[pluginName];
    calls.recordCall(operation);
    if (operation === 'removeListener') {
      return plugin?.listeners?.remove((call as { callbackId: string }).callbackId);
    }
    plugin?.assertAcceptable?.(call);
    return plugin?.operations[operation]?.(call as never);
  }

  function nativePromise(pluginName: string, operation: string, call: object = {}) {
    const received = toBridgeValue(call);
    return new Promise((resolve, reject) => {
      if (life.aborted) return;
      thread
        .run(() => run(pluginName, operation, received))
        .then(
          (result) => {
            if (!life.aborted) resolve(toBridgeValue(result));
          },
          (failure) => {
            if (!life.aborted) reject(toPageError(failure));
          },
        );
    });
  }

  function nativeCallback(pluginName: string, _operation: string, _call: unknown, listener: Listener) {
    return plugins[pluginName]?.listeners?.add(listener);
  }

  Object.assign(window, {
    androidBridge: {},
    Capacitor: { PluginHeaders: Object.entries(plugins).map(pluginHeaderOf), nativePromise, nativeCallback },
  });
}
