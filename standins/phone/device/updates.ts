/**
 * Simulates updates of the app. The downloaded package has only a few bytes, but behaves like a real one: it needs a
 * connection, and its hash is verified.
 */
import { sha256Hex } from '../../../src/text/data/digests';
import { PluginListeners, type ShellPlugin } from '../bridge';
import { ShellFailure } from '../failure';
import { toUtf8 } from '../secureStorage/encoding';
import type { SettingsStore } from '../settings';

const PIECES = 10;
const PIECE_TIME = 50;

const buildUpdatePackage = (versionName: string) => toUtf8(`Tovalin ${versionName}`);

export interface Updates {
  plugin: ShellPlugin;
  /** Offers a newer version that every phone must install; null withdraws it. */
  release(versionName: string | null): void;
  /** Damages the next download. */
  damageNext(): void;
}

export function createUpdates(settings: SettingsStore, getOfflineSignal: () => AbortSignal): Updates {
  const progress = new PluginListeners();
  let readyVersion: string | null = null;
  let mayInstall = false;
  let isNextDamaged = false;

  async function fetchPackage(versionName: string) {
    const signal = getOfflineSignal();
    for (let piece = 1; piece <= PIECES; piece += 1) {
      await new Promise((resolve) => setTimeout(resolve, PIECE_TIME));
      signal.throwIfAborted();
      progress.notify({ percent: (piece * 100) / PIECES });
    }
    const received = buildUpdatePackage(isNextDamaged ? `${versionName} (damaged)` : versionName);
    isNextDamaged = false;
    return received;
  }

  return {
    plugin: {
      operations: {
        async check() {
          getOfflineSignal().throwIfAborted();
          const { latestVersion } = settings.read();
          return {
            required: latestVersion !== null,
            offer: latestVersion === null ? null : { versionName: latestVersion },
          };
        },

        async download() {
          const { latestVersion: versionName } = settings.read();
          if (versionName === null) throw new ShellFailure('UPDATE_NOT_OFFERED', 'there is no newer version');
          const announced = await sha256Hex(buildUpdatePackage(versionName));
          if ((await sha256Hex(await fetchPackage(versionName))) !== announced) {
            throw new ShellFailure('UPDATE_PACKAGE_INVALID', 'this is not the package that was announced');
          }
          readyVersion = versionName;
          return { offer: { versionName } };
        },

        async install() {
          if (readyVersion === null) throw new ShellFailure('UPDATE_NOT_READY', 'nothing was downloaded');
          // Android asks once for the permission to install apps; until the next attempt, the user has granted it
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
