import type { QueryClient } from '@tanstack/react-query';
import type { PortalSelection, SessionRecord } from '../../../client/records/account';
import { isCurrentSession } from '../../../client/session/requestSession';
import { sessionGenerationOf } from '../../../client/session/sessionGeneration';
import type { SessionStore } from '../../../client/session/sessionStore';
import {
  isSamePhotoUser,
  pruneQueryCacheKeepingAvatar,
  removeAvatarEntry,
  renewQueryCacheKeepingAvatar,
} from '../avatar/avatarCache';
import type { portalSelectionStore } from './portalSelectionStore';
import { sessionAccessChanged } from './sessionChanges';

/** Where a session and the data read under it are kept. */
export interface SessionStores {
  sessions: Pick<typeof SessionStore, 'get' | 'set' | 'clear' | 'handlesStorageKey'>;
  selections: Pick<typeof portalSelectionStore, 'get' | 'set' | 'clear'>;
  queries: QueryClient;
  /** Puts work off while somebody has unsaved edits, and says whether it does. */
  postpone: (work: () => void) => boolean;
}

interface Shown {
  session: SessionRecord | null;
  /** A sign-in that waits for the choice of a Portal. */
  portalSelection: PortalSelection | null;
}

/** The session that the screens show. It follows the stored one, once the data of the former one are gone. */
export class ShownSession {
  private shown: Shown;
  private readonly listeners = new Set<() => void>();
  /** Moves with every change, so that whoever has waited can tell that a later change decides. */
  private turn = 0;

  constructor(
    private readonly stores: SessionStores,
    private readonly onAccessChange: () => void,
    /** Stores what the server says of the session now. */
    private readonly askServer: () => Promise<unknown>,
  ) {
    this.shown = this.readStores();
  }

  readonly get = () => this.shown;

  readonly subscribe = (listener: () => void) => {
    this.listeners.add(listener);
    return () => {
      this.listeners.delete(listener);
    };
  };

  /** Every change of session comes through here, whoever stored it: this tab, a token refresh, another tab. */
  readonly followStores = async () => {
    this.turn += 1;
    const { turn } = this;
    const { queries } = this.stores;
    const previous = this.shown.session;
    const next = this.readStores();
    if (sessionAccessChanged(previous, next.session)) {
      // other rights draw the screen anew or take it away, and with it what somebody is writing there
      const isSameSession = previous && isCurrentSession(sessionGenerationOf(previous), next.session);
      if (isSameSession && this.stores.postpone(this.catchUp)) return;
      this.onAccessChange();
      await queries.cancelQueries();
      if (turn !== this.turn) return;
      const bringUpToDate = isSameSession ? renewQueryCacheKeepingAvatar : pruneQueryCacheKeepingAvatar;
      bringUpToDate(queries, previous?.user, next.session?.user);
    } else if (!isSamePhotoUser(previous?.user, next.session?.user)) {
      removeAvatarEntry(queries, previous?.user);
    }
    this.shown = next;
    for (const listener of this.listeners) listener();
  };

  /** A right that was missing may have come back while its loss waited to be shown. */
  private readonly catchUp = () => {
    this.askServer().then(this.followStores, this.followStores);
  };

  private readStores(): Shown {
    return { session: this.stores.sessions.get(), portalSelection: this.stores.selections.get() };
  }
}
