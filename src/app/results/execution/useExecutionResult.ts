import { type QueryClient, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useMemo, useState } from 'react';
import { useLocation, useNavigationType } from 'react-router';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { type ExecutionEvent, executionEvent } from '../../../client/records/executionEvents';
import { responseData } from '../../../client/responses';
import {
  type ExecutionStructure,
  executionStructure,
  type MediaItem,
  mediaItem,
} from '../../../form/records/executionRecords';
import { markApplicableItems } from '../../../form/rules/evaluation';
import { type ConfirmedEvidence, EVIDENCE_CONFIRMED_EVENT } from '../../../offline/evidence/evidenceEvents';
import { addMedia } from '../../../offline/evidence/mediaReader';
import type { LocalAnswer } from '../../../offline/localFirst/runner/displayedExecution';
import { offlineOutboxCoordinator } from '../../../offline/offlineStores';
import { ensureOfflineScopeUnlocked } from '../../../offline/vault/authorizedVault';
import { throwCoded } from '../../../text/data/codedErrors';
import { list, parse } from '../../../text/data/schema';
import { useNetworkUnavailable } from '../../core/connection/useNetworkUnavailable';
import { executionQueryKeys } from '../../core/executions/executionQueries';
import { executionReviewQuery } from '../../core/executions/executionReviewQuery';
import { useIsUserActive } from '../../core/presence/useIsUserActive';
import { invalidateQueriesAfterChange } from '../../core/saving/invalidateQueriesAfterChange';
import { useAuth } from '../../core/session/authContext';
import { useOfflineIdentity } from '../../core/session/useOfflineIdentity';
import { appSyncScheduler } from '../../core/sync/appSync';
import type { ResultRouteState } from '../../runner/leaving/executionResultPath';
import { useUnsentEvidence } from '../../runner/media/useUnsentEvidence';
import { useExecutionStatusOnPhone } from '../../runner/route/useExecutionStatusOnPhone';
import { useRefreshEndedExecution } from '../../runner/route/useRefreshEndedExecution';
import { buildExecutionReport } from '../answers/reportContent';
import { mergePendingAnswers } from './pendingAnswers';
import { getPollingInterval, getRetryInterval } from './pollingInterval';

/** Loads an execution with its answers, media, history and review. Offline, it reads the phone's copy. */
export function useExecutionResult(id: string) {
  const cache = useQueryClient();
  const canViewMedia = useAuth().hasPermission('MIDIAS_VISUALIZAR');
  const identity = useOfflineIdentity();
  const isOffline = useNetworkUnavailable() && identity !== null;
  const isAttended = useIsUserActive();
  const local = useExecutionStatusOnPhone(identity, id);
  const finished = useJustFinishedExecution(id);

  // no automatic retry without data: it would briefly hide the error and its retry button
  const retryWithData = ({ state }: { state: { data: unknown; error: Error | null } }) =>
    isAttended && state.data !== undefined && getRetryInterval(state);
  const phoneCopyKey = [...executionQueryKeys.report(id), identity];
  const report = useQuery({
    queryKey: executionQueryKeys.report(id),
    queryFn: ({ signal }) =>
      responseData(
        ApiClient.get(apiPath`/execucoes/${id}/estrutura`, { params: { modo: 'relatorio' }, signal }),
        executionStructure,
      ),
    enabled: !isOffline,
    // also retries if only the phone's copy was loaded
    refetchInterval: ({ state: { data = cache.getQueryData(phoneCopyKey), error } }) =>
      retryWithData({ state: { data, error } }),
  });
  const known = report.data ?? finished?.structure;
  const phoneCopy = useQuery({
    queryKey: phoneCopyKey,
    async queryFn() {
      if (!identity) throwCoded('OFFLINE_AUTHORIZATION_UNAVAILABLE');
      await ensureOfflineScopeUnlocked(identity);
      const copy = await offlineOutboxCoordinator.readRunnerStructure(identity, id);
      // the phone's copy lacks fields that only results need: the schema adds their defaults
      return parse(executionStructure, copy) ?? throwCoded('OFFLINE_STRUCTURE_UNAVAILABLE');
    },
    enabled: isOffline && !known,
    retry: false,
    // the screen lock prompt takes the focus: after a refusal, a refetch would open it again and again
    refetchOnWindowFocus: false,
  });
  const structure = known ?? phoneCopy.data;
  useRefreshEndedExecution(identity, report.data ?? null, local);

  // photos taken in the form may still be uploading
  const unsent = useUnsentEvidence(id);
  useEffect(() => {
    const onConfirmed = (event: Event) => {
      const { item, media } = (event as CustomEvent<ConfirmedEvidence>).detail;
      if (item.execution !== id) return;
      const queryKey = executionQueryKeys.media(id);
      cache.setQueryData<MediaItem[]>(queryKey, (listed) => listed && addMedia(listed, media));
      // reloads media, as a response in flight may lack the new photo
      void cache.invalidateQueries({ queryKey });
      // the server creates an answer with its first photo: reloads the report if it lacks the answer
      const known = cache.getQueryData<ExecutionStructure>(executionQueryKeys.report(id));
      if (!known?.execution.respostas.some((answer) => answer.id === item.resposta_id)) {
        void cache.invalidateQueries({ queryKey: executionQueryKeys.report(id) });
      }
    };
    window.addEventListener(EVIDENCE_CONFIRMED_EVENT, onConfirmed);
    return () => window.removeEventListener(EVIDENCE_CONFIRMED_EVENT, onConfirmed);
  }, [cache, id]);

  // the phone's copy is read-only after the submission: a sync makes it editable for the correction
  const isSentBack = identity !== null && report.data?.execution.status === 'CORRECAO_SOLICITADA';
  useEffect(() => {
    if (isSentBack) void appSyncScheduler.requestSync('wakeup');
  }, [isSentBack]);

  const timeline = useQuery({
    queryKey: executionQueryKeys.timeline(id),
    queryFn: ({ signal }) => loadExecutionHistory(cache, id, signal),
    enabled: !isOffline && isAttended,
    staleTime: 0,
    // most polls bring nothing new, and rerendering a large form each time would be slow
    notifyOnChangeProps: ['data', 'error'],
    refetchInterval: ({ state }) => getPollingInterval(structure?.execution.status, state),
  });
  const media = useQuery({
    queryKey: executionQueryKeys.media(id),
    queryFn: ({ signal }) =>
      responseData(ApiClient.get(apiPath`/execucoes/${id}/midias`, { signal }), list(mediaItem)),
    enabled: !isOffline && canViewMedia,
    refetchInterval: retryWithData,
  });
  const review = useQuery({
    ...executionReviewQuery(id),
    enabled: !isOffline,
    refetchInterval: ({ state }) => isAttended && getRetryInterval(state),
  });

  const pending = useUnconfirmedAnswers(local?.view?.pendingAnswers, report.isFetching || report.isError);
  const mediaItems = canViewMedia ? (media.data ?? finished?.media) : undefined;
  const observations = review.data?.observacoes;
  // the server has marked hidden questions by its own answers, and the phone's copy has no such marks
  const areHiddenItemsMarked = structure === known && pending.length === 0;
  const content = useMemo(() => {
    if (!structure) return undefined;
    const answers = mergePendingAnswers(structure.execution.respostas, pending, unsent.entries);
    return buildExecutionReport({
      sections: areHiddenItemsMarked ? structure.sections : markApplicableItems(structure.sections, answers),
      answers,
      media: mediaItems,
      isMediaLoading: media.isLoading,
      isMediaKnown: media.isSuccess && unsent.isRead,
      observations,
      canViewMedia,
    });
  }, [
    structure,
    areHiddenItemsMarked,
    pending,
    unsent,
    mediaItems,
    media.isLoading,
    media.isSuccess,
    observations,
    canViewMedia,
  ]);

  return {
    structure,
    content,
    /** The query that the page waits for. */
    opening: isOffline ? phoneCopy : report,
    timeline,
    /** Undefined until it is loaded. */
    media: mediaItems,
    mediaQuery: media,
    review: review.data ?? null,
    identity,
    isOffline,
    localView: local?.view ?? null,
    isJustFinished:
      finished?.isNew === true && structure?.execution.status === finished.structure.execution.status,
  };
}

export type ExecutionResult = ReturnType<typeof useExecutionResult>;
export type LoadedResult = ExecutionResult & {
  [Member in 'structure' | 'content']: NonNullable<ExecutionResult[Member]>;
};

/**
 * The finished execution, passed on by the runner in the route state. It is shown until the server responds, and
 * instead of an error if the user may not read finished executions.
 */
function useJustFinishedExecution(id: string) {
  const state: ResultRouteState = useLocation().state ?? {};
  const isReturn = useNavigationType() === 'POP';
  const [isNew] = useState(!isReturn);
  const { finishedStructure: structure, finishedMedia: media } = state;
  return structure?.execution.id === id ? { structure, media, isNew } : null;
}

const NONE: LocalAnswer[] = [];

/** Keeps answers that were just sent on the screen until the server's report has them. */
function useUnconfirmedAnswers(pending = NONE, isReportStale: boolean): LocalAnswer[] {
  const [shown, setShown] = useState(pending);
  const isSent = pending.length < shown.length;
  if (shown !== pending && !(isSent && isReportStale)) setShown(pending);
  return shown;
}

/** Reads the history, which is polled. If it has grown, all other data of the execution is reloaded. */
async function loadExecutionHistory(
  cache: QueryClient,
  id: string,
  signal: AbortSignal,
): Promise<ExecutionEvent[]> {
  const known = cache.getQueryData<ExecutionEvent[]>(executionQueryKeys.timeline(id));
  const request = ApiClient.get(apiPath`/execucoes/${id}/timeline`, { signal });
  const events = await responseData(request, list(executionEvent));
  if (known && known.length !== events.length)
    void invalidateQueriesAfterChange(cache, 'executionElsewhere', [id]);
  return events;
}
