import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { apiPath } from '../../../client/apiPath';
import { useNetworkUnavailable } from '../connection/useNetworkUnavailable';
import { protectedImageQueryKey, useProtectedImage } from '../media/useProtectedImage';
import { decideIllustrationDisplay, shouldRetryIllustrationLoad } from './illustrationDisplay';
import { useLocalIllustration } from './useLocalIllustration';

/**
 * Returns the illustration that the question had when the execution was created, not the form's current one. Reads the
 * phone's copy first, then the server. `path` only tells whether there is an illustration.
 */
export function useQuestionIllustration(
  executionId: string,
  questionId: string,
  path: string | null | undefined,
) {
  const cache = useQueryClient();
  const hasReference = Boolean(path);
  const isOffline = useNetworkUnavailable();
  const local = useLocalIllustration(executionId, questionId, path ?? '');
  const needsRemote =
    hasReference && executionId !== '' && questionId !== '' && !local.isReading && !local.url;
  const remotePath = needsRemote
    ? apiPath`/execucoes/${executionId}/perguntas/${questionId}/imagem-ilustrativa`
    : '';
  // an image that is already downloaded stays visible without a connection
  const isRemoteEnabled =
    needsRemote && (!isOffline || cache.getQueryData(protectedImageQueryKey(remotePath)) !== undefined);
  const remote = useProtectedImage(remotePath, {
    enabled: isRemoteEnabled,
    retry: shouldRetryIllustrationLoad,
  });
  const url = local.url ?? remote.imageUrl;
  const [failedUrl, setFailedUrl] = useState<string>();
  const decision = decideIllustrationDisplay({
    hasReference,
    isOffline: isOffline && !local.isReading,
    localUrl: local.url,
    localMissing: local.missing,
    remoteUrl: remote.imageUrl,
    // without an id, the server doesn't know the execution yet
    remoteError: remote.isError || executionId === '',
    imageLoadFailed: url !== undefined && url === failedUrl,
  });
  return {
    decision,
    isLoading: hasReference && !url && (local.isReading || (isRemoteEnabled && !remote.isError)),
    onBroken: () => setFailedUrl(url),
  };
}
