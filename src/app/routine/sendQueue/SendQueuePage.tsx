/*
 * Shows the send queue page with its heading, row count, notices and the list of entries.
 * `useSendQueue` supplies the rows, the loading state and any read failure, and these decide which
 * parts appear. Pulling down calls the same hook's `refresh`, and a finished discard goes back
 * into it through `removeEntry`.
 */
import ArrowBackIcon from '@mui/icons-material/ArrowBack';
import { Alert, Box, Button, Chip, Typography } from '@mui/material';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { PullToRefresh } from '../../core/widgets/lists/PullToRefresh';
import type { RunnerRouteState } from '../../runner/route/ExecutionRunnerRoute';
import { type RoutineAccount, useRoutineAccount } from '../data/useRoutineAccount';
import { LoadingPanel } from '../list/notices/TabLoadingOrFailure';
import { QueueReadFailureAlert } from './QueueReadFailureAlert';
import { SendQueueList } from './SendQueueList';
import { useReturnFromSendQueue } from './useReturnFromSendQueue';
import { useSendQueue } from './useSendQueue';

const PATH = '/fila-de-envio';

/** Page `/fila-de-envio`. Its state is reset when the user, Portal, session or permissions change. */
export function SendQueuePage() {
  const account = useRoutineAccount();
  // React compares the key by content, so a new account object with equal values keeps the state,
  // while any changed value mounts the content afresh. `useSendQueue` relies on this, as it
  // creates its vault reader once, for the first identity it gets.
  return <SendQueueContent key={JSON.stringify(account)} account={account} />;
}

function SendQueueContent({ account }: { account: RoutineAccount }) {
  const { identity } = account;
  const words = usePortalWords();
  const navigate = useNavigate();
  const goBack = useReturnFromSendQueue();
  const queue = useSendQueue(account);
  const [success, setSuccess] = useState('');
  // After a failed read, `queue.rows` still holds the rows of the last successful one. The list
  // then gets an empty array instead, but stays mounted, so its dialog keeps its state.
  const isShown = !queue.isLoading && !queue.failure;

  function inspect(id: string) {
    // The way back is passed both as navigation state and in the address, where `/fila-de-envio`
    // becomes `%2Ffila-de-envio`.
    const state: RunnerRouteState = { returnTo: PATH, offlineLocal: true, inspectLocalData: true };
    navigate(`/execucoes/${encodeURIComponent(id)}/executar?returnTo=${encodeURIComponent(PATH)}`, { state });
  }

  return (
    <PullToRefresh onRefresh={queue.refresh} sx={{ minHeight: 'calc(100dvh - 140px)' }}>
      <Box sx={{ display: 'flex', alignItems: 'center', flexWrap: 'wrap', gap: 1, mb: 2 }}>
        <Button startIcon={<ArrowBackIcon />} onClick={goBack}>
          Voltar
        </Button>
        <Typography component="h1" variant="h5" sx={{ fontWeight: 800 }}>
          Fila de envio
        </Typography>
        {!queue.isLoading && <Chip label={queue.rows.length} />}
      </Box>
      {success && (
        <Alert severity="success" sx={{ mb: 2 }} onClose={() => setSuccess('')}>
          {success}
        </Alert>
      )}
      {queue.isLoading && <LoadingPanel label="Carregando" />}
      {queue.failure && <QueueReadFailureAlert failure={queue.failure} onRetry={queue.retryReading} />}
      {isShown && queue.rows.length === 0 && (
        <Typography>Nenhum registro de {words.execution} aguardando envio.</Typography>
      )}
      {identity && (
        <SendQueueList
          identity={identity}
          rows={isShown ? queue.rows : []}
          words={words}
          showHeading={false}
          failureText="Não foi possível confirmar o descarte. Atualize a fila para verificar o estado antes de tentar novamente."
          onOpen={inspect}
          onDiscarded={(id) => {
            // Runs only after the discard has succeeded, as a failed or stopped one throws before
            // `onDiscarded`.
            queue.removeEntry(id);
            setSuccess('Dados locais descartados. Nenhum registro no servidor foi alterado.');
          }}
        />
      )}
    </PullToRefresh>
  );
}
