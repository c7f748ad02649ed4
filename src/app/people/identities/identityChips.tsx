import { Chip, Typography } from '@mui/material';
import type { GlobalIdentity } from '../../../client/records/people/globalIdentity';
import { ChipRow } from '../../core/widgets/chips/ChipRow';
import { blockStatusText, getPlatformRole, platformAccessText } from './identityTexts';

export function blockStatusChip(identity: GlobalIdentity) {
  return identity.ativo ? (
    <Chip size="small" variant="outlined" color="success" label={blockStatusText(identity)} />
  ) : (
    <Chip size="small" color="error" label={blockStatusText(identity)} />
  );
}

export function platformAccessChips(identity: GlobalIdentity) {
  const { papeis_globais: roles } = identity;
  if (roles.length === 0) {
    return (
      <Typography component="span" variant="body2" color="textSecondary">
        {platformAccessText(identity)}
      </Typography>
    );
  }
  return (
    <ChipRow>
      {roles.map((role) => (
        <Chip
          key={role}
          size="small"
          variant="outlined"
          color={getPlatformRole(role).color}
          label={getPlatformRole(role).label}
        />
      ))}
    </ChipRow>
  );
}
