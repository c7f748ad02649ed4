/** What is measured asks for settings of the build, so the figures are loaded as the build loads its modules. */
import { join } from 'node:path';
import { runnerImport } from 'vite';
import viteConfig from '../vite.config';

await runnerImport(join(import.meta.dirname, 'printFigures.ts'), {
  root: join(import.meta.dirname, '..'),
  define: viteConfig.define,
  logLevel: 'error',
});
