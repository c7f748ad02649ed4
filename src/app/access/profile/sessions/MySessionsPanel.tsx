import { Alert, Box, Button, Stack, Typography } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import type { UserSessionItem } from '../../../../client/records/account';
import { mayLeave } from '../../../core/session/leaving/mayLeave';
import { ConfirmDialog } from '../../../core/widgets/dialogs/ConfirmDialog';
import { QueryContent } from '../../../core/widgets/loading/QueryContent';
import { SessionCard } from './SessionCard';
import { endMyOtherSessions, endMySession, listMySessions } from './sessionsApi';
import { useSessionEnding } from './useSessionEnding';

const LIST_KEY = ['my-sessions'];

type EndTarget = UserSessionItem | 'others';

function questionAbout(target: EndTarget) {
  if (target === 'others') {
    return {
      title: 'Encerrar outras sessões?',
      message: 'Você continuará conectado somente neste dispositivo.',
    };
  }
  return target.is_current
    ? {
        title: 'Encerrar esta sessão?',
        message: 'Você será desconectado imediatamente neste navegador.',
      }
    : {
        title: 'Encerrar sessão?',
        subject: target.dispositivo,
        message: 'O dispositivo selecionado perderá o acesso imediatamente.',
      };
}

/** Where the account is signed in, in all Portals, and the means to end what one doesn't know or need. */
export function MySessionsPanel() {
  const sessions = useQuery({ queryKey: [...LIST_KEY, 'ATIVA'], queryFn: () => listMySessions('ATIVA') });
  const end = useSessionEnding(LIST_KEY);
  const [target, setTarget] = useState<EndTarget>('others');
  const [isAsking, setAsking] = useState(false);
  const hasOthers = sessions.data?.some(({ status, is_current }) => status === 'ATIVA' && !is_current);

  function ask(about: EndTarget) {
    setTarget(about);
    setAsking(true);
  }

  async function endTarget() {
    const isOwn = target !== 'others' && target.is_current;
    if (!isOwn || (await mayLeave()))
      await end(() => (target === 'others' ? endMyOtherSessions() : endMySession(target.id)));
    setAsking(false);
  }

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
          onClick={() => ask('others')}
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
            items.map((item) => <SessionCard key={item.id} item={item} onEnd={ask} />)
          )
        }
      </QueryContent>
      <ConfirmDialog
        open={isAsking}
        {...questionAbout(target)}
        confirmText="Encerrar"
        onCancel={() => setAsking(false)}
        onConfirm={endTarget}
      />
    </Stack>
  );
}
