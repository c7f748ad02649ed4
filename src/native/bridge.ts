/**
 * Access to the Android shell. Only this file imports `@capacitor/core`, which also registers the shell's plugin
 * `SystemBars`.
 */
import { registerPlugin } from '@capacitor/core';
import { parse, type Schema } from '../text/data/schema';

export { Capacitor as nativePlatform, type PluginListenerHandle as NativeListener } from '@capacitor/core';

type ResultOf<Operation> = Operation extends (...call: never[]) => Promise<infer Result> ? Result : never;

/** Schemas for the results of all operations that return something. */
type ResultSchemas<Plugin> = {
  [Name in keyof Plugin as ResultOf<Plugin[Name]> extends void ? never : Name]: Schema<
    ResultOf<Plugin[Name]>
  >;
};

/**
 * Validates all results: Android leaves out members that are null, and other versions of the shell send fewer or more.
 */
export function registerNativePlugin<Plugin extends object>(
  name: string,
  results: ResultSchemas<Omit<Plugin, 'addListener'>>,
): Plugin {
  const descriptions: Partial<Record<PropertyKey, Schema<unknown>>> = results;
  return new Proxy(registerPlugin<Plugin>(name), {
    get(plugin, operation) {
      const call = Reflect.get(plugin, operation) as (...details: unknown[]) => unknown;
      const description = descriptions[operation];
      if (!description) return call;
      return async (...details: unknown[]) => {
        const result = parse(description, await call(...details));
        if (result === undefined) throw new Error(`${name}.${String(operation)} returns nothing of use.`);
        return result;
      };
    },
  });
}
