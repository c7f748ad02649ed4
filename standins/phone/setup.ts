import type { ServerEntry } from '../../src/boot/serverCatalogue';

/** Configuration of the installed app. The web server sends it in front of the shell's script. */
export interface PhoneSetup {
  appVersion: string;
  servers: ServerEntry[];
  selectedId: string;
  /** URL of the stand-in for each API that the pages call. */
  standIns: { apiUrl: string; url: string }[];
}

declare global {
  interface Window {
    tovalinPhoneSetup: PhoneSetup;
  }
}
