/** On the phone: who is signed in hears of new executions, by push messages and by what each run finds. */
import { SessionStore } from '../../../client/session/sessionStore';
import type { PushMessage } from '../../../native/events';
import { TovalinOffline } from '../../../native/tovalinOffline';
import { offlineManualCreationCoordinator } from '../../../offline/offlineStores';
import {
  announceNewExecutions,
  type NewExecutionsAnnouncement,
  receivePushMessage,
} from '../../../offline/push/newExecutionAnnouncements';
import { requestNotificationPermissionOnce } from '../../../offline/push/notificationPermission';
import { phonePush } from '../../../offline/push/phonePush';
import { hideUnconfirmedCreations } from '../../../offline/routine/localWork';
import { resolveCurrentRoutineOfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { NEW_EXECUTIONS_BANNER_EVENT } from '../layout/newExecutions';
import type { SyncContext } from './syncContext';
import type { RoutineExecutionSnapshot } from './syncSteps';

const isListInView = () => document.visibilityState === 'visible' && location.pathname === '/minha-rotina';

function announce(news: NewExecutionsAnnouncement | null): void {
  if (news) window.dispatchEvent(new CustomEvent(NEW_EXECUTIONS_BANNER_EVENT, { detail: news }));
}

export class PhoneNews {
  constructor(
    private readonly context: SyncContext,
    private readonly isStale: () => boolean,
  ) {}

  readonly register = () => phonePush.register(SessionStore.get());

  /** Asks the person once; the server hears of whatever is new about this phone. */
  stayInTouch(): void {
    const { context, isStale, register } = this;
    void register();
    void requestNotificationPermissionOnce(TovalinOffline, context, { isStale, onSettled: register });
  }

  receive(message: PushMessage): void {
    announce(receivePushMessage(message));
  }

  /**
   * Announces what has joined the lists since the last look. Returns the executions that this person has created on the
   * phone, by the server's ids: they are no news, and from now on known as such.
   */
  async announceNew({ proprias, equipe }: RoutineExecutionSnapshot): Promise<string[]> {
    const { context: scope, isStale } = this;
    const identity = resolveCurrentRoutineOfflineIdentity(scope);
    const created = identity ? await offlineManualCreationCoordinator.listOfflineExecutions(identity) : [];
    const createdHere = created.flatMap(({ serverExecutionId }) => serverExecutionId ?? []);
    const watch = { phone: TovalinOffline, scope, isListInView, isStale };
    const others = hideUnconfirmedCreations([...proprias, ...equipe], created);
    announce(await announceNewExecutions(watch, others, createdHere));
    return createdHere;
  }

  /** The phone has kept what it has sent only so that it isn't announced. */
  async forgetSent(createdHere: readonly string[]): Promise<void> {
    const identity = resolveCurrentRoutineOfflineIdentity(this.context);
    if (identity && !this.isStale())
      await offlineManualCreationCoordinator.forgetSentExecutions(identity, createdHere);
  }
}
