/**
 * Prints one line for each measured figure. Each module in `figures` is a benchmark; arguments of the command select
 * some by name.
 */
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';

export interface Figure {
  name: string;
  value: string;
}

interface Benchmark {
  /** A benchmark that takes minutes yields each figure as soon as it is measured. */
  run(): Promise<Figure[]> | AsyncIterable<Figure>;
}

const subjects = process.argv.slice(2);
const files = await readdir(join(import.meta.dirname, 'figures'));
for (const file of files.sort()) {
  if (subjects.length > 0 && !subjects.includes(file.replace('.ts', ''))) continue;
  const { run } = (await import(`./figures/${file}`)) as Benchmark;
  for await (const { name, value } of await run()) process.stdout.write(`${name.padEnd(80)} ${value}\n`);
}
