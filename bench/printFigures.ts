/**
 * Prints one line for each measured figure. Each module in `figures` is a benchmark; arguments of the command select
 * some by name.
 */
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';

interface Benchmark {
  run(): Promise<{ name: string; value: string }[]>;
}

const subjects = process.argv.slice(2);
const files = await readdir(join(import.meta.dirname, 'figures'));
for (const file of files.sort()) {
  if (subjects.length > 0 && !subjects.includes(file.replace('.ts', ''))) continue;
  const { run } = (await import(`./figures/${file}`)) as Benchmark;
  for (const { name, value } of await run()) process.stdout.write(`${name.padEnd(80)} ${value}\n`);
}
