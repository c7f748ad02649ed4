/** What the phone remembers beside the safe, none of it secret. Kept where it can be read before the first script runs. */
export interface Settings {
  flightMode: boolean;
  hasScreenLock: boolean;
  /** The user passed the screen lock and the phone has not been locked since. */
  isScreenUnlocked: boolean;
  selectedServerId: string | null;
  pendingCounts: Record<string, number>;
  /** A version of the app that is newer than the installed one. */
  latestVersion: string | null;
  location: LocationSettings;
  push: {
    /** Both are given out when they are first needed. */
    installationId: string;
    fid: string;
    /** Until then, nobody knows what the user thinks of notifications. */
    isAsked: boolean;
    isAllowed: boolean;
  };
  /** See `otherWays.ts`. */
  answersInOtherWays: boolean;
}

export interface LocationSettings {
  isOn: boolean;
  /** False: the user said no, when asked or in the app's settings. */
  isAllowed: boolean;
  /** Indoors no position is ever found. */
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

export function openSettings(storage: Pick<Storage, 'getItem' | 'setItem'>): SettingsStore {
  let settings: Settings = { ...FACTORY_SETTINGS, ...JSON.parse(storage.getItem(STORAGE_KEY) ?? '{}') };
  return {
    read: () => settings,
    change(changes) {
      settings = { ...settings, ...changes };
      storage.setItem(STORAGE_KEY, JSON.stringify(settings));
    },
  };
}
