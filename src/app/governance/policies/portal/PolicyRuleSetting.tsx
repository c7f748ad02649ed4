import RestoreIcon from '@mui/icons-material/SettingsBackupRestore';
import { Box, Chip, Stack, Typography } from '@mui/material';
import { type ReactNode, useId } from 'react';
import type { OwnPolicy, PolicyRule, PortalPolicyState } from '../../../../client/records/securityPolicy';
import { ActionButton } from '../../../core/widgets/ActionButton';
import type { FieldErrors } from '../../../core/widgets/forms/focusFormField';
import type { OptionalRule } from '../shared/useToggleOptionalLimit';
import { formatInheritedRuleValue } from './portalPolicy';

/** The Portal's policy while it is being edited. */
export interface PortalPolicyEditing {
  state: PortalPolicyState;
  /** Null values are inherited from the platform. */
  own: OwnPolicy;
  errors: FieldErrors;
  change: (changed: Partial<OwnPolicy>) => void;
  /** Turns the Portal's own limit on or off. */
  switchLimit: (rule: OptionalRule) => void;
}

export interface RuleProps<Rule extends PolicyRule = PolicyRule> {
  editing: PortalPolicyEditing;
  rule: Rule;
  label: string;
  description: string;
}

interface PolicyRuleSettingProps extends RuleProps {
  /** The values that the platform allows. */
  range: string;
  /** Replaces the default action, which sets the Portal's own value to null. */
  onRestore?: () => void;
  /** The rule's input. */
  children: ReactNode;
}

/** A policy rule with its description, the platform's default, and the Portal's own value. */
export function PolicyRuleSetting(props: PolicyRuleSettingProps) {
  const { editing, rule, label, description, range, children } = props;
  const { onRestore = () => editing.change({ [rule]: null }) } = props;
  const labelId = useId();
  const isOwn = editing.own[rule] !== null;
  return (
    <Box role="group" aria-labelledby={labelId} tabIndex={-1} sx={ROW_STYLES}>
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
          Padrão da Plataforma: <strong>{formatInheritedRuleValue(editing.state, rule)}</strong>
        </Typography>
        <Typography variant="body2">
          Faixa permitida: <strong>{range}</strong>
        </Typography>
      </div>
      <Stack direction="row" spacing={1} sx={{ alignItems: 'flex-start' }}>
        <Box sx={{ flex: 1, minWidth: 0 }}>{children}</Box>
        {/* hidden rather than removed, so that a second tap doesn't hit another control */}
        <Box sx={{ visibility: isOwn ? undefined : 'hidden' }}>
          <ActionButton
            label="Restaurar padrão da Plataforma"
            onClick={({ currentTarget }) => {
              // moves the focus to the row, as the button is about to be hidden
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

const ROW_STYLES = {
  display: 'grid',
  gridTemplateColumns: { '@sm': 'minmax(0, 1fr) 300px' },
  gap: 2,
  pt: 2,
  borderTop: 1,
  borderColor: 'divider',
};
