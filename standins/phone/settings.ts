/**
 * State of the simulated phone that isn't secret. It is in `localStorage`, which can be read before the first script of
 * the page runs.
 */
export interface Settings {
  flightMode: boolean;
  hasScreenLock: boolean;
  /** Whether the user has unlocked the screen since the phone was last locked. */
  isScreenUnlocked: boolean;
  selectedServerId: string | null;
  pendingCounts: Record<string, number>;
  /** A newer version of the app than the installed one, if there is one. */
  latestVersion: string | null;
  location: LocationSettings;
  push: {
    /** This id and `fid` are created when they are first needed. */
    installationId: string;
    fid: string;
    /** Whether the app has already asked for the permission to show notifications. */
    isAsked: boolean;
    isAllowed: boolean;
  };
  /** Whether the shell returns results as in `variantResults.ts`. */
  answersInOtherWays: boolean;
}

export interface LocationSettings {
  isOn: boolean;
  /** False if the user denied the permission, when asked or in the app's settings. */
  isAllowed: boolean;
  /** Without a signal, for example indoors, no position is found. */
  hasSignal: boolean;
}

const STORAGE_KEY = 'tovalin-phone';

const FACTORY_SETTINGS: Settings = {
  flightMode: false,
  hasScreenLock: true,
  isScreenUnlocked: false,
  selectedServerId: null,
  pendingCounts: {},
  latestVersion: null,
  location: { isOn: true, isAllowed: true, hasSignal: true },
  push: { installationId: '', fid: '', isAsked: false, isAllowed: true },
  answersInOtherWays: false,
};

export interface SettingsStore {
  read(): Settings;
  change(changes: Partial<Settings>): void;
}

export function loadSettings(storage: Pick<Storage, 'getItem' | 'setItem'>): SettingsStore {
  let settings: Settings = { ...FACTORY_SETTINGS, ...JSON.parse(storage.getItem(STORAGE_KEY) ?? '{}') };
  return {
    read: () => settings,
    change(changes) {
      settings = { ...settings, ...changes };
      storage.setItem(STORAGE_KEY, JSON.stringify(settings));
    },
  };
}
