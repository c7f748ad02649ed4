/** Connects the phone's copy of the targets with the vault and the server. */
import { ApiClient } from '../../client/apiClient';
import { responseBody, responseData } from '../../client/responses';
import { SessionStore } from '../../client/session/sessionStore';
import { id, list, record } from '../../text/data/schema';
import type { VaultAccess } from '../vault/authorization/guard';
import { offlineAuthorizationGuard } from '../vault/authorizedVault';
import { getOfflineContextOfCurrentUser } from '../vault/currentContext';
import { offlineNetworkUnavailable } from '../vault/offlineAvailability';
import { TargetsCatalogueCopy } from './targetsCatalogue';
import { targetsPage } from './targetsDownload';

/**
 * One instance serves the three functions below, as it remembers, per vault session, the running
 * download and the time of the last automatic one.
 */
const catalogue = new TargetsCatalogueCopy({
  vaultSession() {
    const context = getOfflineContextOfCurrentUser();
    return context && offlineAuthorizationGuard.vaultSession(context);
  },
  permissions: () => SessionStore.get()?.user.permissoes ?? [],
  isOffline: offlineNetworkUnavailable,
  server: {
    ids: () => responseData(ApiClient.get('/alvos', { params: { somente_ids: true } }), list(record({ id }))),
    page(page, limit) {
      // Oldest first, so that a target created during the download lands at the end instead of
      // shifting the pages. The phone keeps the targets in this order.
      const params = { page, limit, sort: 'created_at', direction: 'asc' };
      return responseBody(ApiClient.get('/alvos', { params }), targetsPage);
    },
  },
});

export const readMobileTargetsCatalog = (access?: VaultAccess) => catalogue.readStoredTargets(access);
export const syncMobileTargetsCatalog = () => catalogue.syncTargets();
/**
 * Returns quietly without a connection, and within five minutes of the last automatic download
 * unless the stored copy is outdated. `syncMobileTargetsCatalog` throws without a connection.
 */
export const receiveMobileTargetsAutomatically = () => catalogue.syncTargetsIfDue();
