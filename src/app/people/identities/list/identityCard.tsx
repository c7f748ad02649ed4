import { Alert, Box, Stack, Typography } from '@mui/material';
import type { GlobalIdentity } from '../../../../client/records/people/globalIdentity';
import { formatCellValue, textOrDash } from '../../../../text/cells';
import { CardLine } from '../../../core/grid/cards/CardLine';
import { activeStatusText } from '../../../core/widgets/chips/activeStatus';
import { blockChip } from '../identityChips';
import { platformAccessText } from '../identityTexts';
import { profileChips } from './identityColumns';

export function identityCard(identity: GlobalIdentity) {
  const { nome, email, ativo, bloqueio_motivo: reason, vinculo_portal: link } = identity;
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
    body: (
      <>
        {!ativo && (
          <Alert severity="warning">
            Usuário bloqueado na plataforma
            {reason && <Box sx={{ overflowWrap: 'anywhere' }}>Motivo do bloqueio: {reason}</Box>}
          </Alert>
        )}
        {link ? (
          <>
            <CardLine label="Situação no Portal">{activeStatusText(link.ativo)}</CardLine>
            <CardLine label="Código">{textOrDash(link.codigo_identificacao)}</CardLine>
            <CardLine label="Origem do vínculo">{textOrDash(link.origem)}</CardLine>
            <div>{profileChips(identity, 'Sem perfis vinculados')}</div>
          </>
        ) : (
          <>
            <CardLine label="Portais vinculados">{identity.portais_vinculados}</CardLine>
            <CardLine label="Acessos da plataforma">{platformAccessText(identity)}</CardLine>
            <CardLine label="Portais ativos">{identity.portais_ativos}</CardLine>
          </>
        )}
        <CardLine label="Último acesso">{formatCellValue(identity.ultimo_login_em, 'datetime')}</CardLine>
      </>
    ),
  };
}
