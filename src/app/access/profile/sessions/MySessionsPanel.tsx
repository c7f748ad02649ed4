/*
 * Loads the user's active sessions and shows a card for each, with one more button that ends all
 * but the current one. `endOne` and `endOthers` don't send anything themselves: they pass a
 * question and a request function to `end` from `useEndSessions`, whose `confirmation` element
 * must stay rendered here.
 */
import { Alert, Box, Button, Stack, Typography } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import type { UserSessionItem } from '../../../../client/records/account';
import { cacheKeys } from '../../../core/cacheKeys';
import { QueryContent } from '../../../core/widgets/loading/QueryContent';
import { SessionCard } from './SessionCard';
import { endMyOtherSessions, endMySession, listMySessions } from './sessionsApi';
import { useEndSessions } from './useEndSessions';

const OTHERS = {
  title: 'Encerrar outras sessões?',
  message: 'Você continuará conectado somente neste dispositivo.',
};
const THIS_ONE = {
  title: 'Encerrar esta sessão?',
  message: 'Você será desconectado imediatamente neste navegador.',
};
/**
 * Doesn't say which device is meant, so `endOne` adds its name as `subject`.
 */
const ANOTHER = {
  title: 'Encerrar sessão?',
  message: 'O dispositivo selecionado perderá o acesso imediatamente.',
};

/** Lists the signed-in user's sessions in all Portals, with buttons to end them. */
export function MySessionsPanel() {
  // The last part of the key must match the status passed to `listMySessions`, or lists with
  // different filters would share one cache entry.
  const sessions = useQuery({
    queryKey: [...cacheKeys.ownSessions, 'ATIVA'],
    queryFn: () => listMySessions('ATIVA'),
  });
  const { end, confirmation } = useEndSessions();
  // Undefined until the list has loaded, which keeps the button disabled. It is also disabled if
  // the current session is the only active one.
  const hasOthers = sessions.data?.some(({ status, is_current }) => status === 'ATIVA' && !is_current);

  // `isOwn` is false because the session in use survives this request.
  const endOthers = () => end({ question: OTHERS, isOwn: false, send: endMyOtherSessions });
  // Only the current session counts as the user's own, and it gets the question that warns of
  // being signed out in this browser.
  const endOne = ({ id, is_current, dispositivo }: UserSessionItem) =>
    end({
      question: is_current ? THIS_ONE : { ...ANOTHER, subject: dispositivo },
      isOwn: is_current,
      // Wrapped in a function so that rendering the question doesn't already end the session.
      send: () => endMySession(id),
    });

  return (
    <Stack spacing={2}>
      <Box
        sx={{
          display: 'flex',
          flexWrap: { xs: 'wrap', sm: 'nowrap' },
          alignItems: 'center',
          justifyContent: 'space-between',
          gap: 2,
        }}
      >
        <div>
          <Typography component="h2" variant="h6">
            Dispositivos conectados
          </Typography>
          <Typography color="textSecondary">
            Monitore seus acessos e encerre sessões abertas em outros navegadores ou aparelhos.
          </Typography>
        </div>
        <Button
          variant="outlined"
          color="error"
          disabled={!hasOthers}
          onClick={endOthers}
          sx={{ flexShrink: 0 }}
        >
          Encerrar outras sessões
        </Button>
      </Box>
      <Alert severity="info">
        “Encerrar outras sessões” mantém esta sessão e encerra suas demais sessões em todos os Portais.
      </Alert>
      <QueryContent query={sessions} loadingText="Carregando sessões...">
        {(items) =>
          items.length === 0 ? (
            <Alert severity="info">Nenhuma sessão encontrada.</Alert>
          ) : (
            items.map((item) => <SessionCard key={item.id} item={item} onEnd={endOne} />)
          )
        }
      </QueryContent>
      {confirmation}
    </Stack>
  );
}
