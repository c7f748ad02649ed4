/*
 * Builds the card that represents a user where the table doesn't fit. The title holds name,
 * address and block status; the body holds a warning for blocked users, a set of labelled values
 * and the last access. Which values appear depends on vinculo_portal: with a link the card
 * describes the user within that Portal, and without one it gives figures for the whole platform.
 */
import { Alert, Box, Stack, Typography } from '@mui/material';
import type { GlobalIdentity } from '../../../../client/records/people/globalIdentity';
import { formatCellValue, textOrDash } from '../../../../text/cells';
import { CardField } from '../../../core/grid/cards/CardField';
import { activeStatusText } from '../../../core/widgets/chips/activeStatus';
import { blockedStatusChip } from '../identityChips';
import { platformAccessText } from '../identityTexts';
import { ALL_COLUMN_KEYS, profileChips } from './identityColumns';

/** Card for narrow screens. It doesn't depend on the columns selected for the table. */
export function globalUserCard(identity: GlobalIdentity) {
  const { nome, email, ativo, bloqueio_motivo: reason, vinculo_portal: link } = identity;
  // The keys serve as visible labels and as React keys, so they must differ within a set.
  // Object.entries keeps the order in which they are written here, which is therefore the display
  // order.
  const lines = link
    ? {
        'Situação no Portal': activeStatusText(link.ativo),
        Código: textOrDash(link.codigo_identificacao),
        'Origem do vínculo': textOrDash(link.origem),
      }
    : {
        'Portais vinculados': identity.portais_vinculados,
        'Acessos da plataforma': platformAccessText(identity),
        'Portais ativos': identity.portais_ativos,
      };
  // The profiles are tested for emptiness in the body because profileChips would return just a
  // dash, and the card shows a sentence instead.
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
        {blockedStatusChip(identity)}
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
        {Object.entries(lines).map(([label, value]) => (
          <CardField key={label} label={label}>
            {value}
          </CardField>
        ))}
        {link &&
          (link.perfis.length > 0 ? (
            profileChips(identity)
          ) : (
            <Typography variant="body2" color="textSecondary">
              Sem perfis vinculados
            </Typography>
          ))}
        <CardField label="Último acesso">{formatCellValue(identity.ultimo_login_em, 'datetime')}</CardField>
      </>
    ),
    tells: ALL_COLUMN_KEYS,
  };
}
