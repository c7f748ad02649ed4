import { type ComponentType, lazy } from 'react';

/**
 * A component whose file is fetched when it is first drawn, or by `fetch` before that. `name` is what the file exports
 * it as.
 */
export function lazyComponent<Name extends string, Props>(
  load: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
) {
  let fetched: Promise<{ default: ComponentType<Props> }> | undefined;
  async function fetch() {
    const file = { default: (await load())[name] };
    fetched = toldAtOnce(file);
    return file;
  }
  return Object.assign(
    lazy(() => fetched ?? fetch()),
    { fetch },
  );
}

/** For what any other promise holds React brings up a waiting screen, if only for a moment. */
function toldAtOnce<Value>(value: Value) {
  // biome-ignore lint/suspicious/noThenProperty: React takes whatever has it
  return { then: (use: (value: Value) => void) => use(value) } as Promise<Value>;
}
