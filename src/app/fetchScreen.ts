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

/** Milliseconds. On a line that is slower, the frame with a sign of waiting is better than an empty page. */
const PATIENCE = 1000;

/**
 * Gets the files of what an address shows, all at the same time, so that it can be drawn at once: behind a waiting
 * screen, even one that nobody has seen, React holds it back for a third of a second.
 */
export async function fetchScreen(path: string): Promise<void> {
  const files: Promise<unknown>[] = [];
  for (const { route, params } of matchRoutes(appRoutes, path) ?? []) {
    const type: unknown = isValidElement(route.element) && route.element.type;
    if (type === RequireSession) {
      const session = SessionStore.get();
      // the sign-in page comes first
      if (!session) break;
      // every screen is drawn with the Portal's words
      const portalId = session.user.empresa_id;
      if (portalId && !isInAndroidApp()) void queryClient.prefetchQuery(vocabularyQuery(portalId));
    }
    if (isLazy(type)) files.push(type.fetch());
    // the phone looks into its own stores first
    if (route.handle?.firstQuery && !isInAndroidApp()) prefetchForScreen(route.handle.firstQuery(params));
  }
  const patience = new Promise((resolve) => setTimeout(resolve, PATIENCE));
  // what couldn't be had is asked for again, and its failure shown, where it is drawn
  await Promise.race([Promise.allSettled(files), patience]);
}

const isLazy = (type: unknown): type is Pick<ReturnType<typeof lazyComponent>, 'fetch'> =>
  isRecord(type) && 'fetch' in type;
