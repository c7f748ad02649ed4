/**
 * Notifications of new executions, as an unused alternative to `offline/push`: the server decides which executions are
 * new, the shell shows the notifications, and the pages pass the data on. No build enables it, as the shells in use
 * lack these operations.
 */
import { normaliseError } from '../../../client/errors';
import type { SessionRecord } from '../../../client/records/account';
import { pushContextKey } from '../../push/pushContextKey';

interface Scope {
  contextKey: string;
}

interface ExecutionWords {
  singular: string;
  plural: string;
}

interface NotificationShell {
  setNotificationWords(call: Scope & ExecutionWords): Promise<void>;
  /** `pending` describes notifications that the user has seen, but that the server doesn't count as seen yet. */
  readNotificationState(call: Scope): Promise<{ pending: object | null }>;
  forgetPendingNotifications(call: Scope): Promise<void>;
  /** Reports that the user has seen this version of the list. */
  recognizeNotificationView(call: Scope & { view: unknown }): Promise<void>;
  applyNotificationState(call: Scope & { state: unknown }): Promise<void>;
}

interface NotificationDeps {
  shell: NotificationShell;
  /** GET /mobile/notifications/state */
  readState(signal: AbortSignal): Promise<unknown>;
  /** PUT /mobile/notifications/ack */
  acknowledge(pending: object, signal: AbortSignal): Promise<unknown>;
}

/** The login whose notifications are passed on. Its `signal` aborts when the login changes. */
interface Binding extends Scope {
  empresaId: string;
  sessionId: string;
  signal: AbortSignal;
}

export class NotificationState {
  private bindingAbort = new AbortController();
  private binding: Binding | null = null;
  private readonly words = new Map<string, ExecutionWords>();
  private readonly views = new Map<string, { view: unknown; binding: Binding }>();

  constructor(private readonly deps: NotificationDeps) {}

  get currentLogin(): Binding | null {
    return this.binding;
  }

  setNotificationLogin(serverId: string, session: SessionRecord | null): void {
    const { session_id: sessionId, user } = session ?? {};
    const empresaId = user?.empresa_id;
    const contextKey = user
      ? pushContextKey({ serverId, empresaId: user.empresa_id, usuarioId: user.id })
      : '';
    if (this.binding?.contextKey === contextKey && this.binding.sessionId === sessionId) return;
    this.bindingAbort.abort();
    this.bindingAbort = new AbortController();
    this.views.clear();
    const { signal } = this.bindingAbort;
    this.binding = sessionId && empresaId ? { contextKey, empresaId, sessionId, signal } : null;
  }

  setPortalTermsForExecution(empresaId: string, words: ExecutionWords): void {
    this.words.set(empresaId, words);
  }

  /** `binding` is the login with which the list was read. The view is ignored if another login is current. */
  rememberShownListVersion(viewKey: string, view: unknown, binding: Binding | null): void {
    if (binding && binding === this.binding) this.views.set(viewKey, { view, binding });
  }

  async reportListAsSeen(viewKey: string): Promise<void> {
    const kept = this.views.get(viewKey);
    if (!kept) return;
    const { contextKey } = kept.binding;
    await this.deps.shell.recognizeNotificationView({ contextKey, view: kept.view });
    await this.syncNotificationState();
  }

  async syncNotificationState(): Promise<void> {
    const { binding, deps } = this;
    if (!binding) return;
    const { contextKey, empresaId, signal } = binding;
    const words = this.words.get(empresaId);
    if (words) await deps.shell.setNotificationWords({ contextKey, ...words });
    const { pending } = await deps.shell.readNotificationState({ contextKey });
    if (signal.aborted) return;
    if (pending) {
      await deps.acknowledge(pending, signal).catch((failure) => {
        // ignores the failure if the server no longer knows this version of the list: it can never be acknowledged
        if (normaliseError(failure).code !== 'NOTIFICATION_VIEW_INVALID') throw failure;
      });
      await deps.shell.forgetPendingNotifications({ contextKey });
    }
    const state = await deps.readState(signal);
    if (!signal.aborted) await deps.shell.applyNotificationState({ contextKey, state });
  }
}
