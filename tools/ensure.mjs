// Installs what a command needs, so that a fresh clone needs no other step. Runs before any package is installed, and
// so only uses Node.js.
import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { findChromium } from './chromium.mjs';

const root = join(import.meta.dirname, '..');

function run(command, ...args) {
  execFileSync(command, args, { cwd: root, stdio: 'inherit', shell: process.platform === 'win32' });
}

function ensureLibraries() {
  const marker = join(root, 'node_modules', '.installed-lock');
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  if (existsSync(marker) && readFileSync(marker, 'utf8') === wanted) return;
  console.log('Installing the libraries …');
  run('npm', 'ci', '--no-audit', '--no-fund', '--loglevel=error');
  writeFileSync(marker, wanted);
}

/** Uses Debian's package, which needs no separate download; elsewhere, the user installs a browser. */
function ensureChromium() {
  if (findChromium()) return;
  if (process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    console.log('Installing Chromium …');
    run('apt-get', 'update', '-qq');
    run('apt-get', 'install', '-y', '-qq', 'chromium-headless-shell');
    if (findChromium()) return;
  }
  console.error(
    'The journeys need a browser: install Chromium or Chrome, or name its program in CHROMIUM_PATH.',
  );
  process.exit(1);
}

ensureLibraries();
if (process.argv.includes('--browser')) ensureChromium();
