/** Prints one line for each measured figure. Each module in `figures` measures one subject. */
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';

interface Figure {
  run(): Promise<{ name: string; value: string }[]>;
}

const files = await readdir(join(import.meta.dirname, 'figures'));
for (const file of files.sort()) {
  const { run } = (await import(`./figures/${file}`)) as Figure;
  for (const { name, value } of await run()) process.stdout.write(`${name.padEnd(80)} ${value}\n`);
}
