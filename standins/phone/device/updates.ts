/**
 * The service that fetches newer versions of the app. Its package is a handful of bytes, but what the pages rely on
 * is real: it comes over the phone's line, and counts as ready only when it is the one that was announced.
 */
import { sha256Hex } from '../../../src/text/data/digests';
import { PluginListeners, type ShellPlugin } from '../bridge';
import { ShellFailure } from '../failure';
import { toUtf8 } from '../safe/encoding';
import type { SettingsStore } from '../settings';

const PIECES = 10;
const PIECE_TIME = 50;

const packageOf = (versionName: string) => toUtf8(`Tovalin ${versionName}`);

export interface Updates {
  plugin: ShellPlugin;
  /** A newer version that every phone must have comes out; null takes it back. */
  release(versionName: string | null): void;
  /** The next download arrives with an error in it. */
  damageNext(): void;
}

export function createUpdates(settings: SettingsStore, line: () => AbortSignal): Updates {
  const progress = new PluginListeners();
  let readyVersion: string | null = null;
  let mayInstall = false;
  let isNextDamaged = false;

  async function fetchPackage(versionName: string) {
    const signal = line();
    for (let piece = 1; piece <= PIECES; piece += 1) {
      await new Promise((resolve) => setTimeout(resolve, PIECE_TIME));
      signal.throwIfAborted();
      progress.tell({ percent: (piece * 100) / PIECES });
    }
    const received = packageOf(isNextDamaged ? `${versionName} (damaged)` : versionName);
    isNextDamaged = false;
    return received;
  }

  return {
    plugin: {
      operations: {
        async check() {
          line().throwIfAborted();
          const { latestVersion } = settings.read();
          return {
            required: latestVersion !== null,
            offer: latestVersion === null ? null : { versionName: latestVersion },
          };
        },

        async download() {
          const { latestVersion: versionName } = settings.read();
          if (versionName === null) throw new ShellFailure('UPDATE_NOT_OFFERED', 'there is no newer version');
          const announced = await sha256Hex(packageOf(versionName));
          if ((await sha256Hex(await fetchPackage(versionName))) !== announced) {
            throw new ShellFailure('UPDATE_PACKAGE_INVALID', 'this is not the package that was announced');
          }
          readyVersion = versionName;
          return { offer: { versionName } };
        },

        async install() {
          if (readyVersion === null) throw new ShellFailure('UPDATE_NOT_READY', 'nothing was downloaded');
          // Android asks once whether this app may install others; by the next try the user has allowed it
          const permissionRequired = !mayInstall;
          mayInstall = true;
          return { permissionRequired };
        },
      },
      listeners: progress,
    },

    release: (latestVersion) => settings.change({ latestVersion }),

    damageNext() {
      isNextDamaged = true;
    },
  };
}
