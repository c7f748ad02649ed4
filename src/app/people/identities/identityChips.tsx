import { Chip, Typography } from '@mui/material';
import type { GlobalIdentity } from '../../../client/records/people/globalIdentity';
import { ChipRow } from '../../core/widgets/chips/ChipRow';
import { blockText, platformAccessText, roleLook } from './identityTexts';

export function blockChip(identity: GlobalIdentity) {
  return identity.ativo ? (
    <Chip size="small" variant="outlined" color="success" label={blockText(identity)} />
  ) : (
    <Chip size="small" color="error" label={blockText(identity)} />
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
          color={roleLook(role).color}
          label={roleLook(role).label}
        />
      ))}
    </ChipRow>
  );
}
