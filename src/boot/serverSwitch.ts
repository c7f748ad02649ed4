/**
 * Switches the Android app to another server. The switch is refused while the offline storage or the shell holds unsent
 * work. Afterwards the page is replaced, so that no state of the old server remains.
 */
import { CodedError, errorCodeAndMessage, errorCodeOf } from '../text/data/codedErrors';
import { getAndroidShell, getServerCatalogue, setServerAccessBlocked } from './selectedServer';
import type { ServerEntry, ServerPendingState } from './serverCatalogue';
import { checkServerHealth } from './serverHealth';

export const SERVER_SWITCH_BLOCK_MESSAGES = {
  SERVER_SWITCH_BLOCKED_SYNC_IN_PROGRESS:
    'Sincronização em andamento neste ambiente. Aguarde a conclusão antes de trocar de ambiente. Seus dados locais foram preservados.',
  SERVER_SWITCH_BLOCKED_PENDING_DATA:
    'Existem pendências locais não enviadas neste ambiente. Sincronize ou resolva a fila antes de trocar de ambiente. Seus dados locais foram preservados.',
} as const;

export type ServerSwitchBlockCode = keyof typeof SERVER_SWITCH_BLOCK_MESSAGES;

export class ServerSwitchBlockedError extends CodedError {
  override readonly name = 'ServerSwitchBlockedError';

  constructor(override readonly code: ServerSwitchBlockCode) {
    super(code, SERVER_SWITCH_BLOCK_MESSAGES[code]);
  }
}

/** Returns why a switch was refused, or null if it failed for another reason. */
export function serverSwitchBlockCode(failure: unknown): ServerSwitchBlockCode | null {
  const text = errorCodeAndMessage(failure);
  if (/SERVER_SWITCH_BLOCKED_SYNC_IN_PROGRESS|DEVICE_AUTHENTICATION_BUSY/.test(text)) {
    return 'SERVER_SWITCH_BLOCKED_SYNC_IN_PROGRESS';
  }
  return text.includes('SERVER_SWITCH_BLOCKED_PENDING_DATA') ? 'SERVER_SWITCH_BLOCKED_PENDING_DATA' : null;
}

type ServerSwitchGuard = (server: ServerEntry) => ServerPendingState | Promise<ServerPendingState>;

let guard: ServerSwitchGuard | undefined;

/** Sets the function that reports unsent work in the offline storage. It replaces the former one. */
export function registerServerSwitchGuard(provider: ServerSwitchGuard): void {
  guard = provider;
}

interface PushRegistrationHandlers {
  unregister(): Promise<void>;
  register(): Promise<void>;
}

let push: PushRegistrationHandlers | undefined;

/** Push messages belong to one server: they are unregistered before a switch, and registered again if it fails. */
export function setPushRegistrationHandlers(handlers: PushRegistrationHandlers): void {
  push = handlers;
}

/** Older shells lack some operations; the bridge library then rejects the call with this code. */
const isUnsupportedOperationError = (failure: unknown) => errorCodeOf(failure) === 'UNIMPLEMENTED';

const NOTHING_PENDING: ServerPendingState = { syncInProgress: false, pendingCount: 0 };

export async function readServerSwitchGuardStatus(serverId: string): Promise<ServerPendingState> {
  try {
    return (await getAndroidShell()?.serverSwitchGuardStatus({ serverId })) ?? NOTHING_PENDING;
  } catch (failure) {
    if (isUnsupportedOperationError(failure)) return NOTHING_PENDING;
    throw failure;
  }
}

/** Lets the shell remember the number of unsent entries, for times when the offline storage can't be read. */
export async function reportServerPendingState(serverId: string, count: number): Promise<void> {
  try {
    await getAndroidShell()?.setServerPendingState({
      serverId,
      pendingCount: Math.max(0, Math.floor(count)),
    });
  } catch (failure) {
    if (!isUnsupportedOperationError(failure)) throw failure;
  }
}

function assertNoUnsentWork({ syncInProgress, pendingCount }: ServerPendingState): void {
  if (syncInProgress) throw new ServerSwitchBlockedError('SERVER_SWITCH_BLOCKED_SYNC_IN_PROGRESS');
  if (pendingCount > 0) throw new ServerSwitchBlockedError('SERVER_SWITCH_BLOCKED_PENDING_DATA');
}

let isSwitching = false;

/** Replaces the page after a successful switch. Rejects if it fails, and the old server stays selected. */
export async function switchServer(serverId: string): Promise<void> {
  const shell = getAndroidShell();
  const catalogue = getServerCatalogue();
  const target = catalogue?.servers.find((server) => server.id === serverId);
  if (!shell || !catalogue || !target || isSwitching) throw new Error('Servidor não autorizado.');
  if (target === catalogue.selected) return;

  isSwitching = true;
  try {
    if (guard) assertNoUnsentWork(await guard(catalogue.selected));
    assertNoUnsentWork(await readServerSwitchGuardStatus(catalogue.selected.id));
  } catch (failure) {
    isSwitching = false;
    throw failure;
  }

  // must happen before the old server is blocked; if it fails, the phone ignores the push messages of the old server
  await push?.unregister().catch(() => {});
  setServerAccessBlocked(true);

  let hasCalledShell = false;
  try {
    await checkServerHealth(target);
    hasCalledShell = true;
    const { restarting } = await shell.selectServer({ serverId });
    if (!restarting) location.replace('/login');
  } catch (failure) {
    const code = serverSwitchBlockCode(failure);
    if (hasCalledShell && !code) {
      // the shell may have switched or not: only a reload shows which server is selected
      location.replace('/login');
      throw failure;
    }
    setServerAccessBlocked(false);
    isSwitching = false;
    push?.register().catch(() => {});
    throw code ? new ServerSwitchBlockedError(code) : failure;
  }
}
