/*
 * Turns the address of an execution into what the worker sees: the form, a loader, a redirect or a
 * notice why it can't be filled. The outer component only builds the key under which the inner one
 * lives. The inner one gathers the opened execution, its status on the phone and the connection,
 * lets `decideRunnerContent` choose, and renders the chosen case. The last execution shown as a
 * form goes back into that decision. Beside this, an effect marks a planned execution as started
 * in the cached routine and on the phone.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useMemo, useRef, useState } from 'react';
import { Navigate, useLocation, useNavigationType, useParams } from 'react-router';
import { isInAndroidApp } from '../../../boot/selectedServer';
import { normaliseError } from '../../../client/errors';
import { isVaultLockedError } from '../../../form/failureCodes';
import type { RoutineRow } from '../../../form/records/executionRecords';
import { routineOfflineCoordinator } from '../../../offline/offlineStores';
import type { OfflineAvailability } from '../../../offline/runnerReadiness/unavailableReason';
import { ensureOfflineScopeUnlocked } from '../../../offline/vault/authorizedVault';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { inflect, phrase } from '../../../text/words/agreement';
import { executionLoadErrorMessage } from '../../../text/words/executionWording';
import { cacheKeys } from '../../core/cacheKeys';
import { useNetworkUnavailable } from '../../core/connection/useNetworkUnavailable';
import { useAuth } from '../../core/session/authContext';
import { useOfflineIdentity } from '../../core/session/useOfflineIdentity';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { CenteredLoader } from '../../core/widgets/loading/CenteredLoader';
import { RefusedFiles } from '../media/RefusedFiles';
import type { OpenedExecution } from '../opened/openedExecution';
import { formatFailure } from '../saving/formatFailure';
import { ExecutionRunner } from '../screen/ExecutionRunner';
import { CannotOpenExecutionNotice } from './CannotOpenExecutionNotice';
import { ExecutionErrorBoundary } from './ExecutionErrorBoundary';
import { decideRunnerContent } from './openingDecision';
import { PhonePreparation } from './phonePreparation';
import { useExecutionStatusOnPhone } from './useExecutionStatusOnPhone';
import { useOpenedExecution } from './useOpenedExecution';
import { useRefreshEndedExecution } from './useRefreshEndedExecution';
import { useReturnPath } from './useReturnPath';

/**
 * State that a navigation to this route may carry. Without it both flags count as false. The
 * redirect to another path passes on `returnTo` alone, so neither flag outlives it.
 */
export interface RunnerRouteState {
  returnTo?: string;
  /** Opens the phone's copy, even with a connection. */
  offlineLocal?: boolean;
  /** Shows the answers that this phone still has of an execution that the server has ended. */
  inspectLocalData?: boolean;
}

/** Route `/execucoes/:id/executar`. Remounts if the user, the Portal or the permissions change. */
export function ExecutionRunnerRoute() {
  const { id = '' } = useParams();
  const { session } = useAuth();
  const { id: usuarioId, empresa_id: empresaId, permissoes = [] } = session?.user ?? {};
  const identity = useOfflineIdentity();
  // Any change in this list discards all state of the content below, so nothing of one user or
  // execution is shown to the next. The permissions are copied before sorting, since `sort` would
  // reorder the session's own array, and sorted so that `['b', 'a']` and `['a', 'b']` give the
  // same key.
  const visit = [id, identity?.serverId, usuarioId, empresaId, session?.session_id, [...permissoes].sort()];
  return <RunnerRouteContent key={JSON.stringify(visit)} id={id} identity={identity} />;
}

function RunnerRouteContent({ id, identity }: { id: string; identity: OfflineIdentity | null }) {
  const words = usePortalWords();
  const { offlineLocal = false, inspectLocalData = false }: RunnerRouteState = useLocation().state ?? {};
  const navigationType = useNavigationType();
  const isOffline = useNetworkUnavailable();
  const returnTo = useReturnPath(id);
  // Created once per mount and shared: the hook that opens the execution and the form's runner
  // must work with the same object.
  const [preparation] = useState(() => new PhonePreparation());
  const { opened, failure, isLoading, availability, prefersPhone, bringUpToDate } = useOpenedExecution({
    id,
    identity,
    wantsPhone: offlineLocal,
    inspectsLocalData: inspectLocalData,
    preparation,
  });
  const local = useExecutionStatusOnPhone(identity, id);
  useRefreshEndedExecution(identity, opened, local);
  useMarkExecutionStartedInRoutine(identity, opened, availability);

  // The last `opened` that was shown as a form, an input to the next decision. The key above
  // empties it for another execution.
  const [lastShown, setLastShown] = useState<OpenedExecution | null>(null);
  const opening = useMemo(
    () =>
      decideRunnerContent({
        opened,
        failure,
        lastShown,
        isLoading,
        local,
        isOffline,
        navigationType,
        returnTo,
        hasIdentity: identity !== null,
        isInAndroidApp: isInAndroidApp(),
        inspectsLocalData: inspectLocalData,
      }),
    [
      opened,
      failure,
      lastShown,
      isLoading,
      local,
      isOffline,
      navigationType,
      returnTo,
      identity,
      inspectLocalData,
    ],
  );
  // doesn't store `opening.opened`, which may be a new object on each render and would cause an endless loop
  if (opening.kind === 'form' && opened && opened !== lastShown) setLastShown(opened);
  // An empty `returnTo` falls back to the list or the routine.
  const toList = { label: `Voltar para ${words.executions}`, path: returnTo || '/execucoes' };
  const toRoutine = { label: `Voltar para ${words.Routine}`, path: returnTo || '/minha-rotina' };

  switch (opening.kind) {
    case 'loading':
      return <CenteredLoader message="Carregando..." />;
    case 'loadFailed': {
      const detail = formatFailure(failure);
      // Offered only when the failure is a locked vault. Unlocking comes first, so that the new
      // read can find the vault open. Both steps swallow their errors, or the click would leave an
      // unhandled rejection.
      const unlock = async () => {
        // if the vault stays locked, the next read fails and says so
        if (identity) await ensureOfflineScopeUnlocked(identity).catch(() => {});
        await bringUpToDate().catch(() => {});
      };
      return (
        <CannotOpenExecutionNotice
          severity="error"
          back={returnTo.startsWith('/minha-rotina') ? toRoutine : toList}
          more={<RefusedFiles executionId={id} sx={{ width: 1 }} />}
          retry={isVaultLockedError(failure) ? unlock : undefined}
        >
          {executionLoadErrorMessage(words.Execution, detail, normaliseError(failure))}
        </CannotOpenExecutionNotice>
      );
    }
    case 'localCopyUnverified':
      return (
        <CannotOpenExecutionNotice severity="error" back={toList}>
          Não foi possível verificar {phrase('a', words.execution)} local. Os dados permanecem no aparelho.
        </CannotOpenExecutionNotice>
      );
    case 'elsewhere':
      // Replaces the history entry, or going back would land here and redirect once more.
      return <Navigate to={opening.path} replace state={{ returnTo }} />;
    case 'preparationFailed':
      return (
        <CannotOpenExecutionNotice severity="error" back={toRoutine}>
          Não foi possível abrir a preparação local. {formatFailure(opening.failure)}
        </CannotOpenExecutionNotice>
      );
    case 'imagesMissing':
      return (
        <CannotOpenExecutionNotice severity="warning" back={toRoutine}>
          As imagens necessárias ainda não estão disponíveis neste aparelho. Conecte-se para concluir a
          preparação. Suas respostas permanecem preservadas.
        </CannotOpenExecutionNotice>
      );
    case 'sentWithoutContent':
      // Without an opened execution both flags are missing, which leads to the most general of the
      // three texts.
      return (
        <CannotOpenExecutionNotice severity="info" back={toRoutine}>
          {sentExecutionOutcomeText(opened?.execution ?? {}, words)}
        </CannotOpenExecutionNotice>
      );
    case 'form':
      // Encloses the form alone: an error thrown by this route itself passes by this boundary.
      return (
        <ExecutionErrorBoundary>
          <ExecutionRunner
            opened={opening.opened}
            identity={identity}
            localView={local?.view ?? null}
            availability={availability}
            prefersPhone={prefersPhone}
            returnTo={returnTo}
            words={words}
            bringUpToDate={bringUpToDate}
            preparation={preparation}
          />
        </ExecutionErrorBoundary>
      );
  }
}

/** Explains what became of an execution that was sent, if the server hasn't returned its content. */
function sentExecutionOutcomeText(
  { _db_first_deleted, _db_first_discarded }: { _db_first_deleted?: boolean; _db_first_discarded?: boolean },
  { execution }: PortalWords,
): string {
  // The Portal chooses the word for an execution, so articles and participles are fitted to it
  // instead of being written out.
  const The = phrase('A', execution);
  const log = `Consulte o Log ${phrase('da', execution)}.`;
  // Checked first: with both flags set, the execution counts as deleted.
  if (_db_first_deleted) {
    return `Envio tratado. ${The} foi ${inflect('excluída', execution)} no servidor; as respostas deste aparelho não foram aplicadas.`;
  }
  return _db_first_discarded
    ? `Envio confirmado. ${The} já estava ${inflect('encerrada', execution)} no servidor, por isso as respostas deste aparelho não foram aplicadas. ${log}`
    : `Envio confirmado. Não foi possível exibir aqui o conteúdo atual do servidor. As respostas deste aparelho foram preservadas. ${log}`;
}

/**
 * Shows the execution as started in the routine, once the server has its first answer and the phone is ready to store
 * others.
 */
function useMarkExecutionStartedInRoutine(
  identity: OfflineIdentity | null,
  opened: OpenedExecution | null,
  availability: OfflineAvailability | null,
): void {
  const cache = useQueryClient();
  // Remembers that this mount has seen the execution as planned. One that was already in progress
  // when it was opened is never marked. A ref, since changing it needs no new render.
  const wasPlanned = useRef(false);
  const { id = '', status } = opened?.execution ?? {};
  const isReady = availability?.state === 'ready';
  // For example, “PENDENTE” sets the ref and stops. “EM_ANDAMENTO” while the phone is still
  // preparing stops too, but keeps the ref. When the availability turns to “ready”, the effect
  // runs again and gets through.
  useEffect(() => {
    if (status === 'PENDENTE') wasPlanned.current = true;
    if (status !== 'EM_ANDAMENTO' || !wasPlanned.current || !isReady || !identity) return;
    // Cleared before the writes, so that a later change from “preparing” to “ready” doesn't repeat
    // them.
    wasPlanned.current = false;
    // The key is a prefix: every cached routine query of this user and company is updated,
    // whatever follows in its key. Data that isn't an array, such as that of a query still
    // loading, is returned as it is.
    cache.setQueriesData<unknown>(
      { queryKey: [...cacheKeys.routine, identity.usuarioId, identity.empresaId] },
      (rows: unknown) =>
        Array.isArray(rows) ? rows.map((row: RoutineRow) => markRowAsStarted(row, id)) : rows,
    );
    // if this fails, the next download corrects the phone's routine
    routineOfflineCoordinator.confirmExecutionInProgress(identity, id).catch(() => {});
  }, [cache, identity, id, status, isReady]);
}

/**
 * Changes only a row that is still planned, so one that has got further isn't set back. Other rows
 * keep their identity.
 */
function markRowAsStarted(row: RoutineRow, id: string): RoutineRow {
  if (row.id !== id || row.status !== 'PENDENTE') return row;
  // “INICIAR” becomes “CONTINUAR”, and any other action stays, as it doesn't depend on this start.
  const action = row.acao_disponivel === 'INICIAR' ? 'CONTINUAR' : row.acao_disponivel;
  return { ...row, status: 'EM_ANDAMENTO', acao_disponivel: action };
}
