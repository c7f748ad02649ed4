import type { ServerEntry } from '../../src/boot/serverCatalogue';

/** What the installed app knows from the start; the page's server writes it before the shell's script. */
export interface PhoneSetup {
  appVersion: string;
  servers: ServerEntry[];
  selectedId: string;
  /** Where the stand-in of each API is, by the address that the pages know. */
  standIns: { apiUrl: string; url: string }[];
}

declare global {
  interface Window {
    tovalinPhoneSetup: PhoneSetup;
  }
}
