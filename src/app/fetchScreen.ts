import { isValidElement } from 'react';
import { matchRoutes } from 'react-router';
import { isInAndroidApp } from '../boot/selectedServer';
import { SessionStore } from '../client/session/sessionStore';
import { isRecord } from '../text/data/records';
import { appRoutes } from './AppRoutes';
import type { lazyComponent } from './core/lazyLoading/lazyComponent';
import { queryClient } from './core/queryClient';
import { RequireSession } from './core/routes/guards';
import { prefetchForScreen } from './core/routes/prefetchForScreen';
import { vocabularyQuery } from './core/vocabulary/vocabularyQuery';

/**
 * Timeout in milliseconds. On a slower connection, the user sees the page frame with a progress bar instead of an empty
 * page.
 */
const LOADING_TIMEOUT = 1000;

/**
 * Loads the code for an address in parallel, so that the page is complete when it is first rendered. If a part were
 * missing, React would show its fallback for at least a third of a second.
 */
export async function fetchScreen(path: string): Promise<void> {
  const files: Promise<unknown>[] = [];
  for (const { route, params } of matchRoutes(appRoutes, path) ?? []) {
    const type: unknown = isValidElement(route.element) && route.element.type;
    if (type === RequireSession) {
      const session = SessionStore.get();
      // without a session, the sign-in page is shown instead of this screen
      if (!session) break;
      // every screen needs the Portal's vocabulary
      const portalId = session.user.empresa_id;
      if (portalId && !isInAndroidApp()) void queryClient.prefetchQuery(vocabularyQuery(portalId));
    }
    if (isLazyComponent(type)) files.push(type.fetch());
    // on the phone, screens read the local data first
    if (route.handle?.firstQuery && !isInAndroidApp()) prefetchForScreen(route.handle.firstQuery(params));
  }
  const timeout = new Promise((resolve) => setTimeout(resolve, LOADING_TIMEOUT));
  // ignore errors: a component that failed to load is loaded again when it renders, and then shows the error
  await Promise.race([Promise.allSettled(files), timeout]);
}

const isLazyComponent = (type: unknown): type is Pick<ReturnType<typeof lazyComponent>, 'fetch'> =>
  isRecord(type) && 'fetch' in type;
