/*
 * Shows why a process couldn't be loaded, with buttons for trying again and, if there are several
 * processes, for choosing another. A missing revision gets a neutral message, as the process is
 * still being drawn up; other failures get an error alert. Both variants call the same `refresh`
 * and show its progress on the button.
 */
import { Alert, Box, Button, Stack, Typography } from '@mui/material';
import type { FlowSource } from '../../source/useLoadFlowGraph';

interface FlowLoadErrorProps {
  source: FlowSource;
  onChooseOther: () => void;
}

export function FlowLoadError({ source, onChooseOther }: FlowLoadErrorProps) {
  const { failure, hasSeveralProcesses, isFetching, refresh } = source;
  // This is `false` with a single process, which React renders as nothing, so both variants can
  // include it without a test.
  const other = hasSeveralProcesses && (
    <Button color="inherit" onClick={onChooseOther}>
      Escolher outro processo
    </Button>
  );
  if (failure?.isRevisionMissing) {
    return (
      <Stack sx={{ m: 'auto', p: 3, gap: 2, maxWidth: 560, alignItems: 'center', textAlign: 'center' }}>
        <Typography variant="h6">Processo em Elaboração</Typography>
        <Typography>{failure.message}</Typography>
        <Box sx={{ display: 'flex', flexWrap: 'wrap', justifyContent: 'center', gap: 1 }}>
          {other}
          <Button variant="contained" loading={isFetching} onClick={refresh}>
            Verificar novamente
          </Button>
        </Box>
      </Stack>
    );
  }
  // Also reached if there is no failure object; the general text is used then.
  return (
    <Alert
      severity="error"
      sx={{ m: 3 }}
      action={
        <>
          {other}
          <Button color="inherit" loading={isFetching} onClick={refresh}>
            Tentar novamente
          </Button>
        </>
      }
    >
      {failure?.message ??
        'Não foi possível carregar a projeção do processo. Verifique sua conexão e permissões.'}
    </Alert>
  );
}
