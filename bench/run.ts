/** Prints one line for each measured figure. Each module here measures one subject. */
import { readdir } from 'node:fs/promises';

interface Measure {
  run(): Promise<{ name: string; value: string }[]>;
}

const modules = (await readdir(import.meta.dirname)).filter((file) => file !== 'run.ts').sort();
for (const file of modules) {
  const { run } = (await import(`./${file}`)) as Measure;
  for (const { name, value } of await run()) process.stdout.write(`${name.padEnd(72)} ${value}\n`);
}
