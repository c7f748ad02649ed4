import type { QueryClient } from '@tanstack/react-query';
import type { PortalSelection, SessionRecord } from '../../../client/records/account';
import { isCurrentSession } from '../../../client/session/requestSession';
import { sessionGenerationOf } from '../../../client/session/sessionGeneration';
import type { SessionStore } from '../../../client/session/sessionStore';
import {
  isSamePhotoUser,
  pruneQueryCacheKeepingAvatar,
  refreshQueryCacheKeepingAvatar,
  removeAvatarEntry,
} from '../avatar/avatarCache';
import type { portalSelectionStore } from './portalSelectionStore';
import { sessionAccessChanged } from './sessionChanges';

/** Storage of the session, of a Portal selection, and of data loaded from the server. */
export interface SessionStores {
  sessions: Pick<typeof SessionStore, 'get' | 'set' | 'clear' | 'handlesStorageKey'>;
  selections: Pick<typeof portalSelectionStore, 'get' | 'set' | 'clear'>;
  queries: QueryClient;
  /** Defers `work` if the user has unsaved edits, and returns whether it did. */
  postpone: (work: () => void) => boolean;
}

interface Shown {
  session: SessionRecord | null;
  /** Set while a sign-in waits for the choice of a Portal. */
  portalSelection: PortalSelection | null;
}

/**
 * The session that the screens show. It follows the stored one, but only after cached data of the former session are
 * removed.
 */
export class ShownSession {
  private shown: Shown;
  private readonly listeners = new Set<() => void>();
  /** Number of updates so far: an update that waits for cancelled requests is dropped if a newer one has started. */
  private updateCount = 0;

  constructor(
    private readonly stores: SessionStores,
    private readonly onAccessChange: () => void,
    /** Updates the stored session from the server. */
    private readonly reloadSession: () => Promise<unknown>,
  ) {
    this.shown = this.readSessionAndPortalSelection();
  }

  readonly getShownSession = () => this.shown;

  readonly subscribeToSession = (listener: () => void) => {
    this.listeners.add(listener);
    return () => {
      this.listeners.delete(listener);
    };
  };

  /** Called after every change of the stored session, by this tab, a token refresh or another tab. */
  readonly showStoredSession = async () => {
    this.updateCount += 1;
    const { updateCount } = this;
    const { queries } = this.stores;
    const previous = this.shown.session;
    const next = this.readSessionAndPortalSelection();
    if (sessionAccessChanged(previous, next.session)) {
      // waits for unsaved edits: a change of permissions may close the screen or render it anew
      const isSameSession = previous && isCurrentSession(sessionGenerationOf(previous), next.session);
      if (isSameSession && this.stores.postpone(this.reloadAndShowSession)) return;
      this.onAccessChange();
      await queries.cancelQueries();
      if (updateCount !== this.updateCount) return;
      const updateCache = isSameSession ? refreshQueryCacheKeepingAvatar : pruneQueryCacheKeepingAvatar;
      updateCache(queries, previous?.user, next.session?.user);
    } else if (!isSamePhotoUser(previous?.user, next.session?.user)) {
      removeAvatarEntry(queries, previous?.user);
    }
    this.shown = next;
    for (const listener of this.listeners) listener();
  };

  /** Reloads the session first: a lost permission may have been restored while the update was deferred. */
  private readonly reloadAndShowSession = () => {
    this.reloadSession().then(this.showStoredSession, this.showStoredSession);
  };

  private readSessionAndPortalSelection(): Shown {
    return { session: this.stores.sessions.get(), portalSelection: this.stores.selections.get() };
  }
}
