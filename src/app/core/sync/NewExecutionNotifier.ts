/** Tells the phone's user about new executions, found by push messages and by each sync. */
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
import { hideDuplicatesOfCreatedExecutions } from '../../../offline/routine/localWork';
import { resolveCurrentRoutineOfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { NEW_EXECUTIONS_BANNER_EVENT } from '../layout/newExecutions';
import type { SyncContext } from './syncContext';
import type { RoutineExecutionSnapshot } from './syncSteps';

const isRoutineVisible = () =>
  document.visibilityState === 'visible' && location.pathname === '/minha-rotina';

function showNewExecutionsBanner(news: NewExecutionsAnnouncement | null): void {
  if (news) window.dispatchEvent(new CustomEvent(NEW_EXECUTIONS_BANNER_EVENT, { detail: news }));
}

export class NewExecutionNotifier {
  constructor(
    private readonly context: SyncContext,
    private readonly isStale: () => boolean,
  ) {}

  readonly registerPhoneForPush = () => phonePush.registerPhone(SessionStore.get());

  /** Registers the phone for push messages. Asks the user once for permission to show notifications. */
  enablePushMessages(): void {
    const { context, isStale, registerPhoneForPush } = this;
    void registerPhoneForPush();
    void requestNotificationPermissionOnce(TovalinOffline, context, {
      isStale,
      onSettled: registerPhoneForPush,
    });
  }

  onPushMessage(message: PushMessage): void {
    showNewExecutionsBanner(receivePushMessage(message));
  }

  /**
   * Announces executions that are new in the lists. Returns the server's ids of those that the user created on this
   * phone: they are marked as known, and not announced.
   */
  async announceNewExecutions({ proprias, equipe }: RoutineExecutionSnapshot): Promise<string[]> {
    const { context: scope, isStale } = this;
    const identity = resolveCurrentRoutineOfflineIdentity(scope);
    const created = identity ? await offlineManualCreationCoordinator.listOfflineExecutions(identity) : [];
    const createdHere = created.flatMap(({ serverExecutionId }) => serverExecutionId ?? []);
    const watch = { phone: TovalinOffline, scope, isListInView: isRoutineVisible, isStale };
    const others = hideDuplicatesOfCreatedExecutions([...proprias, ...equipe], created);
    showNewExecutionsBanner(await announceNewExecutions(watch, others, createdHere));
    return createdHere;
  }

  /** Deletes sent executions from the phone, which kept them only so that they aren't announced as new. */
  async removeSentExecutionsFromPhone(createdHere: readonly string[]): Promise<void> {
    const identity = resolveCurrentRoutineOfflineIdentity(this.context);
    if (identity && !this.isStale())
      await offlineManualCreationCoordinator.forgetSentExecutions(identity, createdHere);
  }
}
