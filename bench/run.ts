/** Loads the benchmarks through Vite, as the measured code needs constants that the build defines. */
import { join } from 'node:path';
import { runnerImport } from 'vite';
import viteConfig from '../vite.config';

await runnerImport(join(import.meta.dirname, 'printFigures.ts'), {
  root: join(import.meta.dirname, '..'),
  define: viteConfig.define,
  logLevel: 'error',
});
