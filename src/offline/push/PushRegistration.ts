/**
 * Registers this phone for push messages about new executions of the signed-in user, and unregisters it afterwards. As
 * user, Portal and server can change meanwhile, each call aborts the one before. Never fails: lists are also updated
 * without messages, and the next call tries again.
 */
import type { SessionRecord } from '../../client/records/account';
import type { NotificationOperations } from '../../native/tovalinOffline';
import { randomUuid } from '../../text/data/identifiers';
import { pushContextKey } from './pushContextKey';

export type LeavingReason = 'LOGOUT' | 'PORTAL_SWITCH' | 'SERVER_SWITCH';

export interface PushInstallation {
  installation_id: string;
  fcm_fid: string;
  push_context_id: string;
  platform: 'android';
  package_name: string;
  app_version?: string;
  permission_status: string;
}

type PushPhone = Pick<
  NotificationOperations,
  | 'getPushRuntimeState'
  | 'setPushContext'
  | 'registerPush'
  | 'clearPushContext'
  | 'clearExecutionNotifications'
>;

export interface PushDeps {
  /** Null in a browser, which gets no push messages. */
  phone: PushPhone | null;
  /** Throws while the server is being changed. */
  serverId(): string | undefined;
  register(installation: PushInstallation, signal: AbortSignal): Promise<unknown>;
  /** Uses the given session, as the user may have signed out by then. */
  unregister(
    call: { installation_id: string; reason: LeavingReason },
    session: SessionRecord,
    signal: AbortSignal,
  ): Promise<unknown>;
}

/** One sign-in to one Portal. The phone doesn't show messages for others. */
interface PushContext {
  sessionId: string | undefined;
  key: string;
  id: string;
}

export class PushRegistration {
  private latest = new AbortController();
  private context: PushContext | null = null;
  private installationId = '';
  /** The registration that the server has, so that it isn't sent twice. */
  private registered = '';

  constructor(private readonly deps: PushDeps) {}

  /** Call whenever the session, the phone's push address or the permission may have changed. */
  async registerPhone(session: SessionRecord | null): Promise<void> {
    const { phone } = this.deps;
    if (!phone || !session?.session_id || !session.user.empresa_id) return;
    const signal = this.abortPreviousRequest();
    try {
      const installation = await this.preparePhone(phone, session, signal);
      const signature = JSON.stringify(installation);
      if (!installation || signature === this.registered) return;
      await this.deps.register(installation, signal);
      if (!signal.aborted) this.registered = signature;
    } catch {
      // errors are ignored, as the next call tries again
    }
  }

  /**
   * Resolves when the server was informed, or can't be reached. `session` is the one that ends; null if nobody is
   * signed in.
   */
  async unregisterPhone(reason: LeavingReason, session: SessionRecord | null): Promise<void> {
    const { phone } = this.deps;
    if (!phone) return;
    const signal = this.abortPreviousRequest();
    const pushContextId = this.context?.id;
    this.context = null;
    this.registered = '';
    // not awaited, as the phone may need the network; both calls reach it before those for the next user
    phone.clearExecutionNotifications().catch(() => {});
    phone.clearPushContext({ unregisterFcm: reason !== 'PORTAL_SWITCH', pushContextId }).catch(() => {});
    if (!session) return;
    try {
      const installation_id = this.installationId || (await phone.getPushRuntimeState()).installationId;
      if (!installation_id || signal.aborted) return;
      await this.deps.unregister({ installation_id, reason }, session, signal);
    } catch {
      // errors are ignored, as the phone drops messages for the old user
    }
  }

  /** Returns null if the phone can't get push messages, or if a later call has aborted this one. */
  private async preparePhone(
    phone: PushPhone,
    session: SessionRecord,
    signal: AbortSignal,
  ): Promise<PushInstallation | null> {
    const state = await phone.getPushRuntimeState();
    if (signal.aborted || !state.configured) return null;
    const serverId = this.deps.serverId();
    if (!serverId) return null;
    const context = this.getOrCreatePushContext(session, serverId);
    await phone.setPushContext({ pushContextId: context.id, contextKey: context.key, serverId });
    if (signal.aborted) return null;
    const { configured, packageName, appVersion, permissionStatus, ...address } = await phone.registerPush();
    const installationId = address.installationId || state.installationId;
    const fid = address.fid.trim() || state.fid.trim();
    if (signal.aborted || !configured || !installationId || !fid || !packageName) return null;
    this.installationId = installationId;
    return {
      installation_id: installationId,
      fcm_fid: fid,
      push_context_id: context.id,
      platform: 'android',
      package_name: packageName,
      app_version: appVersion || undefined,
      permission_status: permissionStatus,
    };
  }

  private abortPreviousRequest(): AbortSignal {
    this.latest.abort();
    this.latest = new AbortController();
    return this.latest.signal;
  }

  private getOrCreatePushContext({ session_id, user }: SessionRecord, serverId: string): PushContext {
    const key = pushContextKey({ serverId, empresaId: user.empresa_id, usuarioId: user.id });
    if (this.context?.sessionId !== session_id || this.context?.key !== key) {
      this.context = { sessionId: session_id, key, id: randomUuid() };
    }
    return this.context;
  }
}
