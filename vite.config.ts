import { execFileSync } from 'node:child_process';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';
import packageJson from './package.json' with { type: 'json' };

/** The commit that the pages are built from; a copy without its history builds all the same. */
function currentCommit(): string {
  try {
    return execFileSync('git', ['rev-parse', 'HEAD'], {
      encoding: 'utf8',
      stdio: ['ignore', 'pipe', 'ignore'],
    }).trim();
  } catch {
    return 'unknown';
  }
}

export default defineConfig({
  plugins: [react()],
  define: {
    __BUILD_VERSION__: JSON.stringify(packageJson.version),
    __BUILD_GIT_SHA__: JSON.stringify(currentCommit()),
    __BUILD_TIME__: JSON.stringify(new Date().toISOString()),
    __BUILD_SOURCE__: JSON.stringify('package.json'),
  },
  build: {
    target: 'es2022',
    chunkSizeWarningLimit: 1024,
    // the PDF writer asks for these only to draw HTML or SVG, which no report contains
    rolldownOptions: { external: ['canvg', 'dompurify', 'html2canvas'] },
  },
  test: {
    include: ['{src,standins}/**/*.test.ts'],
    // each test takes well under a second, but the machine may be busy with something else
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
});
