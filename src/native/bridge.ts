/**
 * The way to the Android shell; the rest of the program knows the library behind it by these names only. Loading
 * the library also registers the shell's plugin `SystemBars`, which nothing else has to call.
 */
import { registerPlugin } from '@capacitor/core';
import { parse, type Schema } from '../text/data/schema';

export { Capacitor as nativePlatform, type PluginListenerHandle as NativeListener } from '@capacitor/core';

type ResultOf<Operation> = Operation extends (...call: never[]) => Promise<infer Result> ? Result : never;

/** What operations return, for all that return anything. */
type DescribedResults<Plugin> = {
  [Name in keyof Plugin as ResultOf<Plugin[Name]> extends void ? never : Name]: Schema<
    ResultOf<Plugin[Name]>
  >;
};

/** Android leaves out every member that is null, and shells of other versions know fewer or more of them. */
export function registerNativePlugin<Plugin extends object>(
  name: string,
  results: DescribedResults<Omit<Plugin, 'addListener'>>,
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
