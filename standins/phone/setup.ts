import type { ServerEntry } from '../../src/boot/serverCatalogue';

/** What the installed app knows from the start; the page's server writes it before the shell's script. */
export interface PhoneSetup {
  appVersion: string;
  servers: ServerEntry[];
  selectedId: string;
}

declare global {
  interface Window {
    tovalinPhoneSetup: PhoneSetup;
  }
}
