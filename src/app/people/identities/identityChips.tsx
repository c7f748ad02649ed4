/*
 * Renders a user's block status and platform roles as chips, with the wording taken from
 * identityTexts so that chips and plain text agree.
 */
import { Chip, Typography } from '@mui/material';
import type { GlobalIdentity } from '../../../client/records/people/globalIdentity';
import { ChipRow } from '../../core/widgets/chips/ChipRow';
import { blockedStatusText, describePlatformRole, platformAccessText } from './identityTexts';

export function blockedStatusChip(identity: GlobalIdentity) {
  // Here ativo means not blocked on the platform; it says nothing about links to Portals.
  return identity.ativo ? (
    <Chip size="small" variant="outlined" color="success" label={blockedStatusText(identity)} />
  ) : (
    <Chip size="small" color="error" label={blockedStatusText(identity)} />
  );
}

export function platformAccessChips(identity: GlobalIdentity) {
  const { papeis_globais: roles } = identity;
  // Without roles there is nothing to put into chips, so the fallback text of platformAccessText
  // appears in muted type.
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
          color={describePlatformRole(role).color}
          label={describePlatformRole(role).label}
        />
      ))}
    </ChipRow>
  );
}
