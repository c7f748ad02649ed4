import { execFileSync } from 'node:child_process';
import react from '@vitejs/plugin-react';
import type { Rolldown } from 'vite';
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

/**
 * Forms are opened on the weakest phones. They share a little with nearly every other screen, each time with different
 * ones: sorted by those alone, it would come in thirty files instead of two.
 */
function sharedByForms(module: string, build: Rolldown.ChunkingContext): string | null {
  const importers = new Set([module]);
  const fetchedAlone: string[] = [];
  // a set also goes through what is added meanwhile
  for (const importer of importers) {
    const info = build.getModuleInfo(importer);
    if (info?.dynamicImporters.length) fetchedAlone.push(importer);
    for (const next of info?.importers ?? []) importers.add(next);
  }
  const isInForms = fetchedAlone.some((file) => file.endsWith('ExecutionRunnerRoute.tsx'));
  if (!isInForms || fetchedAlone.length < 4) return null;
  return fetchedAlone.length < 8 ? 'filling' : 'everyday';
}

/**
 * Which modules come in one file: to ask for a hundred small ones and to link them takes a browser longer than to run
 * them. The first group that fits takes a module, with all that it imports.
 */
const SCRIPTS = [
  // nothing else may be loaded before the phone's servers are checked
  { name: 'boot', tags: ['$initial' as const] },
  // what the sign-in page needs, and no more
  { name: 'start', test: /app[\\/](App|fetchScreen)\.tsx?$|react-dom[\\/]client/ },
  { name: 'evidence', test: /evidenceQueue\.ts$/ },
  { name: 'frame', test: /MainLayout\.tsx$/ },
  // forms show and save files; they would wait for the exports of lists, which have the same pictures
  { name: 'files', test: /mediaDownloads\.ts$|FileTypeIcon\.tsx$/ },
  { name: 'icons', test: /icons-material/, minShareCount: 5 },
  { name: 'common', minShareCount: 20, includeDependenciesRecursively: false },
  {
    name: sharedByForms,
    debugName: 'sharedByForms',
    test: /[\\/]src[\\/]/,
    includeDependenciesRecursively: false,
  },
  // by the screens that share them; less than half a kB joins what nearly the same screens share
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
    // the PDF writer asks for these only to draw HTML or SVG, which no report contains
    rolldownOptions: {
      external: ['canvg', 'dompurify', 'html2canvas'],
      output: { codeSplitting: { groups: SCRIPTS } },
    },
  },
  test: {
    include: ['{src,standins,workday}/**/*.test.ts'],
    // each test takes well under a second, but the machine may be busy with something else
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
});
