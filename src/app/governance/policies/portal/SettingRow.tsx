import RestoreIcon from '@mui/icons-material/SettingsBackupRestore';
import { Box, Chip, Stack, Typography } from '@mui/material';
import { type ReactNode, useId } from 'react';
import type { OwnPolicy, PolicyRule, PortalPolicyState } from '../../../../client/records/securityPolicy';
import { ActionButton } from '../../../core/widgets/ActionButton';
import type { FieldErrors } from '../../../core/widgets/forms/focusFormField';
import type { OptionalRule } from '../shared/useLimitSwitch';
import { inheritedText } from './portalPolicy';

/** A Portal's policy while somebody edits it. */
export interface PortalPolicyEditing {
  state: PortalPolicyState;
  /** Null follows the platform. */
  own: OwnPolicy;
  errors: FieldErrors;
  change: (changed: Partial<OwnPolicy>) => void;
  /** Gives the Portal a limit of its own, or takes it away. */
  switchLimit: (rule: OptionalRule) => void;
}

export interface RuleProps<Rule extends PolicyRule = PolicyRule> {
  editing: PortalPolicyEditing;
  rule: Rule;
  label: string;
  description: string;
}

interface SettingRowProps extends RuleProps {
  /** What the Portal may choose. */
  range: string;
  /** Takes the Portal's own value away, where that needs more than forgetting it. */
  onRestore?: () => void;
  /** The control. */
  children: ReactNode;
}

/** One rule: what it is about, what the platform says, and what the Portal makes of it. */
export function SettingRow(props: SettingRowProps) {
  const { editing, rule, label, description, range, children } = props;
  const { onRestore = () => editing.change({ [rule]: null }) } = props;
  const labelId = useId();
  const isOwn = editing.own[rule] !== null;
  return (
    <Box role="group" aria-labelledby={labelId} tabIndex={-1} sx={ROW}>
      <div>
        <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', alignItems: 'center' }}>
          <Typography id={labelId} component="h3" variant="subtitle1" sx={{ fontWeight: 600 }}>
            {label}
          </Typography>
          <Chip
            size="small"
            color={isOwn ? 'primary' : undefined}
            variant={isOwn ? 'filled' : 'outlined'}
            label={isOwn ? 'Personalizado' : 'Herdado da Plataforma'}
          />
        </Stack>
        <Typography variant="body2" color="textSecondary" sx={{ my: 0.5 }}>
          {description}
        </Typography>
        <Typography variant="body2">
          Padrão da Plataforma: <strong>{inheritedText(editing.state, rule)}</strong>
        </Typography>
        <Typography variant="body2">
          Faixa permitida: <strong>{range}</strong>
        </Typography>
      </div>
      <Stack direction="row" spacing={1} sx={{ alignItems: 'flex-start' }}>
        <Box sx={{ flex: 1, minWidth: 0 }}>{children}</Box>
        {/* its place stays, so that a second tap meets nothing else */}
        <Box sx={{ visibility: isOwn ? undefined : 'hidden' }}>
          <ActionButton
            label="Restaurar padrão da Plataforma"
            onClick={({ currentTarget }) => {
              // the button hides, and would take the focus with it
              currentTarget.closest<HTMLElement>('[role="group"]')?.focus({ preventScroll: true });
              onRestore();
            }}
          >
            <RestoreIcon />
          </ActionButton>
        </Box>
      </Stack>
    </Box>
  );
}

const ROW = {
  display: 'grid',
  gridTemplateColumns: { '@sm': 'minmax(0, 1fr) 300px' },
  gap: 2,
  pt: 2,
  borderTop: 1,
  borderColor: 'divider',
};
