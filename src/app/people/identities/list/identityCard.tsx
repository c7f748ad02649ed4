/*
 * Builds a short card for a user, with name, address and block status in the title and a body that
 * exists only for blocked users.
 */
import { Alert, Box, Stack, Typography } from '@mui/material';
import type { GlobalIdentity } from '../../../../client/records/people/globalIdentity';
import { blockChip } from '../identityChips';

export function identityCard(identity: GlobalIdentity) {
  const { nome, email, ativo, bloqueio_motivo: reason } = identity;
  // For an active user body is false, which React renders as nothing. The reason for the block
  // gets its own box only if one was given.
  return {
    title: (
      <Stack direction="row" spacing={1} sx={{ justifyContent: 'space-between', alignItems: 'flex-start' }}>
        <Box sx={{ minWidth: 0 }}>
          <Typography noWrap title={nome} sx={{ fontWeight: 700 }}>
            {nome}
          </Typography>
          <Typography noWrap title={email} variant="body2" color="textSecondary">
            {email}
          </Typography>
        </Box>
        {blockChip(identity)}
      </Stack>
    ),
    body: !ativo && (
      <Alert severity="warning">
        Usuário bloqueado na plataforma
        {reason && <Box sx={{ overflowWrap: 'anywhere' }}>Motivo do bloqueio: {reason}</Box>}
      </Alert>
    ),
    tells: ['nome', 'email', 'status', 'criadoEm', 'atualizadoEm'],
  };
}
