/** The servers that the app can connect to, which one is selected, and how much is still to be sent to each. */
import type { ServerShell } from '../../src/boot/serverCatalogue';
import { ShellFailure } from './failure';
import type { MinimalResults } from './minimalResults';
import type { SettingsStore } from './settings';
import type { PhoneSetup } from './setup';

export function createServerOperations(
  { appVersion, servers, selectedId }: PhoneSetup,
  settings: SettingsStore,
): MinimalResults<ServerShell> {
  // Until a server is selected on the phone, the one from the setup applies.
  const selectedServerId = () => settings.read().selectedServerId ?? selectedId;
  const pendingCountOf = (serverId: string) => settings.read().pendingCounts[serverId] ?? 0;

  return {
    async serverConfiguration() {
      const selected = servers.find(({ id }) => id === selectedServerId());
      if (!selected) throw new ShellFailure('SERVER_UNKNOWN', 'the chosen server is not in the catalogue');
      // A copy, so that the receiver can't change the catalogue that the other operations use.
      return structuredClone({ appVersion, servers, selected });
    },

    async selectServer({ serverId }) {
      // What counts is the server being left, not the new one: with two unsent items for the
      // present server, the selection stays as it is.
      if (pendingCountOf(selectedServerId()) > 0) {
        throw new ShellFailure('SERVER_SWITCH_BLOCKED_PENDING_DATA', 'work for the present server is unsent');
      }
      settings.change({ selectedServerId: serverId });
      return {};
    },

    async setServerPendingState({ serverId, pendingCount }) {
      // `change` replaces whole top-level settings, so the other servers' counts must be copied,
      // or they would be lost.
      settings.change({ pendingCounts: { ...settings.read().pendingCounts, [serverId]: pendingCount } });
    },

    serverSwitchGuardStatus: async ({ serverId }) => ({
      syncInProgress: false,
      pendingCount: pendingCountOf(serverId),
    }),
  };
}
