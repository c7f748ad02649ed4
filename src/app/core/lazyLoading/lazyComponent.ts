import { type ComponentType, lazy } from 'react';

/**
 * A component whose file is downloaded when it is first rendered, or earlier by `fetch`. `name` is its export in that
 * file.
 */
export function lazyComponent<Name extends string, Props>(
  load: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
) {
  let fetched: Promise<{ default: ComponentType<Props> }> | undefined;
  async function fetch() {
    const file = { default: (await load())[name] };
    fetched = createSynchronousPromise(file);
    return file;
  }
  return Object.assign(
    lazy(() => fetched ?? fetch()),
    { fetch },
  );
}

/**
 * Creates a promise that resolves synchronously: with an ordinary one, React would briefly show the Suspense fallback.
 */
function createSynchronousPromise<Value>(value: Value) {
  // biome-ignore lint/suspicious/noThenProperty: React accepts any object with a `then` method
  return { then: (use: (value: Value) => void) => use(value) } as Promise<Value>;
}
