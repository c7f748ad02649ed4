import { execFileSync } from 'node:child_process';
import react from '@vitejs/plugin-react';
import type { Rolldown } from 'vite';
import { defineConfig } from 'vitest/config';
import packageJson from './package.json' with { type: 'json' };

/** Commit that the pages are built from; a copy without Git history can be built, too. */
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

/**
 * Chunk for code that forms share with many other screens. Forms are opened on the weakest phones: grouped by the
 * screens that share it, this code would come in thirty files instead of two.
 */
function chunkOfSharedFormCode(module: string, build: Rolldown.ChunkingContext): string | null {
  const importers = new Set([module]);
  const lazyModules: string[] = [];
  // the loop also visits importers that are added while it runs
  for (const importer of importers) {
    const info = build.getModuleInfo(importer);
    if (info?.dynamicImporters.length) lazyModules.push(importer);
    for (const next of info?.importers ?? []) importers.add(next);
  }
  const isInForms = lazyModules.some((file) => file.endsWith('ExecutionRunnerRoute.tsx'));
  if (!isInForms || lazyModules.length < 4) return null;
  return lazyModules.length < 8 ? 'filling' : 'everyday';
}

/**
 * Groups modules into chunks, as a browser takes longer to request and link a hundred small files than to run them. A
 * module and its imports go into the first group that matches.
 */
const CHUNK_GROUPS = [
  // nothing else may be loaded before the phone's servers are verified
  { name: 'boot', tags: ['$initial' as const] },
  // only what the sign-in page needs
  { name: 'start', test: /app[\\/](App|fetchScreen)\.tsx?$|react-dom[\\/]client/ },
  { name: 'evidence', test: /evidenceQueue\.ts$/ },
  { name: 'frame', test: /MainLayout\.tsx$/ },
  // its own chunk, as forms would otherwise load the exports of lists, which use the same icons
  { name: 'files', test: /mediaDownloads\.ts$|FileTypeIcon\.tsx$/ },
  { name: 'icons', test: /icons-material/, minShareCount: 5 },
  { name: 'common', minShareCount: 20, includeDependenciesRecursively: false },
  {
    name: chunkOfSharedFormCode,
    debugName: 'sharedByForms',
    test: /[\\/]src[\\/]/,
    includeDependenciesRecursively: false,
  },
  // a chunk for each set of screens that share code; those under 500 bytes join a similar set
  { name: 'shared', minShareCount: 2, entriesAware: true, entriesAwareMergeThreshold: 500 },
];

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
    // the PDF library needs these only to draw HTML or SVG, which no report contains
    rolldownOptions: {
      external: ['canvg', 'dompurify', 'html2canvas'],
      output: { codeSplitting: { groups: CHUNK_GROUPS } },
    },
  },
  test: {
    include: ['{src,standins,workday}/**/*.test.ts'],
    // each test takes well under a second, but the machine may be busy
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
});
