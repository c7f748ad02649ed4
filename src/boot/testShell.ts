/*
 * Supplies tests with two server entries and a fake Android shell whose functions are mocks with
 * successful defaults. The fake catalogue lists the exported entries themselves, so a test can
 * pass `DEVELOPMENT.id` to a switch and find its entry.
 */
import { vi } from 'vitest';
import { OFFICIAL_API_URLS } from './buildSettings';
import type { ServerEntry, ServerShell } from './serverCatalogue';

/**
 * `officialServer` is a function declaration, so it can be called above its place in the code.
 */
export const PRODUCTION = officialServer('tovalin-prod', 'production');
export const DEVELOPMENT = officialServer('tovalin-dev', 'development');

function officialServer(id: string, environment: 'production' | 'development'): ServerEntry {
  // Serves as address and as issuer, because the validator demands that the two be equal.
  const apiUrl = OFFICIAL_API_URLS[environment];
  return {
    id,
    name: id,
    environment,
    webUrl: `https://${id}.example`,
    apiUrl,
    offlineAuthority: { issuer: apiUrl, kid: 'key-1', publicKey: 'MFkw' },
  };
}

/** Mock of the Android shell with both official servers, of which production is selected. */
export function fakeShell() {
  // Each call creates new mocks, so recorded calls and changed answers don't leak from one test to
  // another.
  return {
    serverConfiguration: vi.fn<ServerShell['serverConfiguration']>(async () => ({
      appVersion: '1.0.190',
      servers: [PRODUCTION, DEVELOPMENT],
      selected: PRODUCTION,
    })),
    selectServer: vi.fn<ServerShell['selectServer']>(async () => ({ restarting: false })),
    serverSwitchGuardStatus: vi.fn<ServerShell['serverSwitchGuardStatus']>(async () => ({
      syncInProgress: false,
      pendingCount: 0,
    })),
    setServerPendingState: vi.fn<ServerShell['setServerPendingState']>(async () => {}),
  };
}
