import { type ComponentType, lazy } from 'react';

/** A component whose file is fetched when it is first drawn. `name` is what the file exports it as. */
export function lazyComponent<Name extends string, Props>(
  load: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
) {
  return lazy(async () => ({ default: (await load())[name] }));
}
