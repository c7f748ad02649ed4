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
import { type ConfirmedEvidence, EVIDENCE_CONFIRMED_EVENT } from '../../../offline/evidence/evidenceEvents';
import { addMedia } from '../../../offline/evidence/mediaReader';
import type { LocalAnswer } from '../../../offline/localFirst/runner/localView';
import { offlineOutboxCoordinator } from '../../../offline/offlineStores';
import { ensureOfflineScopeUnlocked } from '../../../offline/vault/authorizedVault';
import { throwCoded } from '../../../text/data/codedErrors';
import { list, parse } from '../../../text/data/schema';
import { useNetworkUnavailable } from '../../core/connection/useNetworkUnavailable';
import { executionQueryKeys } from '../../core/executions/executionQueries';
import { executionReviewQuery } from '../../core/executions/executionReviewQuery';
import { useIsUserActive } from '../../core/presence/useIsUserActive';
import { invalidateAfterChange } from '../../core/saving/invalidateAfterChange';
import { useAuth } from '../../core/session/authContext';
import { useOfflineIdentity } from '../../core/session/useOfflineIdentity';
import { appSyncScheduler } from '../../core/sync/appSync';
import type { ResultRouteState } from '../../runner/leaving/resultPath';
import { useExecutionEvidence } from '../../runner/media/useExecutionEvidence';
import { useLocalView } from '../../runner/route/useLocalView';
import { useReconcileWithServer } from '../../runner/route/useReconcileWithServer';
import { reportContent } from '../answers/reportContent';
import { followInterval, untilResponded } from './followInterval';
import { withPendingAnswers } from './pendingAnswers';

/** All that is known of an execution: by the server, and on a phone without a connection by the phone. */
export function useExecutionResult(id: string) {
  const cache = useQueryClient();
  const canViewMedia = useAuth().hasPermission('MIDIAS_VISUALIZAR');
  const identity = useOfflineIdentity();
  const isAway = useNetworkUnavailable() && identity !== null;
  const isAttended = useIsUserActive();
  const local = useLocalView(identity, id);
  const finished = useFinished(id);

  // with nothing to show, each new try would take the failure and its button away for a moment
  const askAgain = ({ state }: { state: { data: unknown; error: Error | null } }) =>
    isAttended && state.data !== undefined && untilResponded(state);
  const copyKey = [...executionQueryKeys.report(id), identity];
  const report = useQuery({
    queryKey: executionQueryKeys.report(id),
    queryFn: ({ signal }) =>
      responseData(
        ApiClient.get(apiPath`/execucoes/${id}/estrutura`, { params: { modo: 'relatorio' }, signal }),
        executionStructure,
      ),
    enabled: !isAway,
    // the phone's copy may still stand in for it
    refetchInterval: ({ state: { data = cache.getQueryData(copyKey), error } }) =>
      askAgain({ state: { data, error } }),
  });
  const known = report.data ?? finished?.structure;
  const phoneCopy = useQuery({
    queryKey: copyKey,
    async queryFn() {
      if (!identity) throwCoded('OFFLINE_AUTHORIZATION_UNAVAILABLE');
      await ensureOfflineScopeUnlocked(identity);
      const copy = await offlineOutboxCoordinator.readRunnerStructure(identity, id);
      // it lacks what only results show
      return parse(executionStructure, copy) ?? throwCoded('OFFLINE_STRUCTURE_UNAVAILABLE');
    },
    enabled: isAway && !known,
    retry: false,
    // the question for the screen lock covers the page: whoever refuses it would be asked for ever
    refetchOnWindowFocus: false,
  });
  const structure = known ?? phoneCopy.data;
  useReconcileWithServer(identity, report.data ?? null, local);

  // photos may still be on their way from the form
  const unsent = useExecutionEvidence(id);
  useEffect(() => {
    const onConfirmed = (event: Event) => {
      const { item, media } = (event as CustomEvent<ConfirmedEvidence>).detail;
      if (item.execution !== id) return;
      const queryKey = executionQueryKeys.media(id);
      cache.setQueryData<MediaItem[]>(queryKey, (listed) => listed && addMedia(listed, media));
      // one that is on its way may lack it
      void cache.invalidateQueries({ queryKey });
      // the first photo of a question makes its answer
      const known = cache.getQueryData<ExecutionStructure>(executionQueryKeys.report(id));
      if (!known?.execution.respostas.some((answer) => answer.id === item.resposta_id)) {
        void cache.invalidateQueries({ queryKey: executionQueryKeys.report(id) });
      }
    };
    window.addEventListener(EVIDENCE_CONFIRMED_EVENT, onConfirmed);
    return () => window.removeEventListener(EVIDENCE_CONFIRMED_EVENT, onConfirmed);
  }, [cache, id]);

  // a phone's own copy is closed since it was sent: the next download opens it for the correction
  const isSentBack = identity !== null && report.data?.execution.status === 'CORRECAO_SOLICITADA';
  useEffect(() => {
    if (isSentBack) void appSyncScheduler.requestSync('wakeup');
  }, [isSentBack]);

  const timeline = useQuery({
    queryKey: executionQueryKeys.timeline(id),
    queryFn: ({ signal }) => readTimeline(cache, id, signal),
    enabled: !isAway && isAttended,
    staleTime: 0,
    // a tab that opens later reads it; most looks bring nothing, and a page with a large form takes long to draw
    notifyOnChangeProps: ['data', 'error'],
    refetchInterval: ({ state }) => followInterval(structure?.execution.status, state),
  });
  const media = useQuery({
    queryKey: executionQueryKeys.media(id),
    queryFn: ({ signal }) =>
      responseData(ApiClient.get(apiPath`/execucoes/${id}/midias`, { signal }), list(mediaItem)),
    enabled: !isAway && canViewMedia,
    refetchInterval: askAgain,
  });
  const review = useQuery({
    ...executionReviewQuery(id),
    enabled: !isAway,
    refetchInterval: ({ state }) => isAttended && untilResponded(state),
  });

  const pending = useUnreported(local?.view?.pendingAnswers, report.isFetching || report.isError);
  const mediaItems = canViewMedia ? (media.data ?? finished?.media) : undefined;
  const observations = review.data?.observacoes;
  const content = useMemo(
    () =>
      structure &&
      reportContent({
        sections: structure.sections,
        answers: withPendingAnswers(structure.execution.respostas, pending, unsent.entries),
        media: mediaItems,
        isMediaLoading: media.isLoading,
        isMediaKnown: media.isSuccess && unsent.isRead,
        observations,
        canViewMedia,
      }),
    [structure, pending, unsent, mediaItems, media.isLoading, media.isSuccess, observations, canViewMedia],
  );

  return {
    structure,
    content,
    /** What there is to load first, and why it may have failed. */
    opening: isAway ? phoneCopy : report,
    timeline,
    /** Undefined while nobody knows. */
    media: mediaItems,
    mediaQuery: media,
    review: review.data ?? null,
    identity,
    isAway,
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
 * What the runner hands on from the finish. It stays in the browser's history: later it only stands in while the server
 * has not responded, or for somebody whom the server shows no finished work.
 */
function useFinished(id: string) {
  const state: ResultRouteState = useLocation().state ?? {};
  const isReturn = useNavigationType() === 'POP';
  const [isNew] = useState(!isReturn);
  const { finishedStructure: structure, finishedMedia: media } = state;
  return structure?.execution.id === id ? { structure, media, isNew } : null;
}

const NONE: LocalAnswer[] = [];

/** What the phone has just sent stays in view until the server's report tells of it. */
function useUnreported(pending = NONE, isReportOld: boolean): LocalAnswer[] {
  const [shown, setShown] = useState(pending);
  const isSent = pending.length < shown.length;
  if (shown !== pending && !(isSent && isReportOld)) setShown(pending);
  return shown;
}

/** The history is what the server is asked for again and again. When it has grown, all else is read anew. */
async function readTimeline(cache: QueryClient, id: string, signal: AbortSignal): Promise<ExecutionEvent[]> {
  const known = cache.getQueryData<ExecutionEvent[]>(executionQueryKeys.timeline(id));
  const request = ApiClient.get(apiPath`/execucoes/${id}/timeline`, { signal });
  const events = await responseData(request, list(executionEvent));
  if (known && known.length !== events.length) void invalidateAfterChange(cache, 'executionElsewhere', [id]);
  return events;
}
