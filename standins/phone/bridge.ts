/**
 * What `@capacitor/core` looks for in an Android web view: the names of the plugins with their operations, and
 * the two ways to call one. A killed app does nothing more and returns nothing more.
 */
import type { CallRecord } from './callRecord';
import { ShellFailure } from './failure';
import type { PluginThread } from './pluginThread';

type Listener = (data: unknown) => void;

/** Those who wait for the one event that a plugin has. */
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

  /** False when nobody listens. */
  tell(data: unknown): boolean {
    for (const listener of this.listeners.values()) listener(data);
    return this.listeners.size > 0;
  }
}

export interface ShellPlugin {
  operations: Record<string, (call: never) => Promise<unknown>>;
  /** Throws for a call that this plugin does not take, whatever the operation. */
  assertAcceptable?: (call: { serverId?: string }) => void;
  listeners?: PluginListeners;
}

function headerOf([name, { operations, listeners }]: [string, ShellPlugin]) {
  const methods = Object.keys(operations).map((operation) => ({ name: operation, rtype: 'promise' }));
  if (listeners) {
    methods.push({ name: 'addListener', rtype: 'callback' }, { name: 'removeListener', rtype: 'promise' });
  }
  return { name, methods };
}

/** As calls and results cross the bridge: as JSON text, in which Android leaves out whatever is null. */
function acrossBridge(value: unknown) {
  const text = JSON.stringify(value, (_, member) => member ?? undefined);
  return text && JSON.parse(text);
}

/** No more of a failure than these members crosses the bridge. */
function failureForPage(failure: unknown) {
  const { message, code } =
    failure instanceof ShellFailure
      ? failure
      : new ShellFailure('NATIVE_OFFLINE_FAILURE_DATA_PRESERVED', String(failure));
  return Object.assign(new Error(message), { code, data: {} });
}

/** `life` ends when the app is killed. */
export function installBridge(
  plugins: Record<string, ShellPlugin>,
  thread: PluginThread,
  life: AbortSignal,
  calls: CallRecord,
) {
  async function run(pluginName: string, operation: string, call: object) {
    const plugin = plugins[pluginName];
    calls.add(operation);
    if (operation === 'removeListener') {
      return plugin?.listeners?.remove((call as { callbackId: string }).callbackId);
    }
    plugin?.assertAcceptable?.(call);
    return plugin?.operations[operation]?.(call as never);
  }

  function nativePromise(pluginName: string, operation: string, call: object = {}) {
    const received = acrossBridge(call);
    return new Promise((resolve, reject) => {
      if (life.aborted) return;
      thread
        .run(() => run(pluginName, operation, received))
        .then(
          (result) => {
            if (!life.aborted) resolve(acrossBridge(result));
          },
          (failure) => {
            if (!life.aborted) reject(failureForPage(failure));
          },
        );
    });
  }

  function nativeCallback(pluginName: string, _operation: string, _call: unknown, listener: Listener) {
    return plugins[pluginName]?.listeners?.add(listener);
  }

  Object.assign(window, {
    androidBridge: {},
    Capacitor: { PluginHeaders: Object.entries(plugins).map(headerOf), nativePromise, nativeCallback },
  });
}
