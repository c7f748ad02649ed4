/** A control for each kind of value that the platform sets. */
import { Box, Chip, Paper, Stack, Typography } from '@mui/material';
import { type ReactNode, useId } from 'react';
import {
  type PlatformNumber,
  type PlatformValues,
  platformLimits,
  type RequirementRule,
} from '../../../../client/records/securityPolicy';
import type { FieldErrors } from '../../../core/widgets/forms/focusFormField';
import { NumberField } from '../../../core/widgets/forms/NumberField';
import { SwitchWithHelp } from '../../../core/widgets/forms/SwitchWithHelp';
import { DurationField } from '../shared/DurationField';
import type { DurationUnit } from '../shared/durations';
import type { OptionalRule } from '../shared/useLimitSwitch';

/** The platform's policy while somebody edits it. */
export interface PlatformPolicyEditing {
  /**
   * The controls take their values straight from here and keep no draft, so an edit becomes
   * visible only once the owner passes a new policy down.
   */
  policy: PlatformValues;
  /**
   * Looked up by the same name as the value, so a message must be stored under the exact setting
   * name to appear beside its control.
   */
  errors: FieldErrors;
  /**
   * Each control here sends an object with a single key, so the receiver has to merge it into the
   * policy rather than replace the policy with it.
   */
  change: (changed: Partial<PlatformValues>) => void;
  /** Gives Portals a limit by default, or takes it away. */
  switchLimit: (rule: OptionalRule) => void;
}

interface NumberSettingProps {
  editing: PlatformPolicyEditing;
  name: PlatformNumber;
  label: string;
  help: string;
}

/**
 * Stores whole numbers only: 7.9 becomes 7, and an emptied field becomes 0. The result isn't
 * clamped to the allowed range here; a value outside it stays in the policy, and the message comes
 * from the errors.
 */
export function NumberSetting(props: NumberSettingProps & { unit?: string }) {
  const { editing, name, label, help, unit } = props;
  return (
    <NumberField
      size="small"
      label={label}
      unit={unit}
      value={editing.policy[name]}
      error={editing.errors[name]}
      caption={help}
      onChange={(number) => editing.change({ [name]: Math.trunc(number ?? 0) })}
    />
  );
}

/**
 * Reads and writes plain minutes, whichever units are offered. The lower bound is worked out from
 * the policy as edited, so it is asked for again on each render. A null value is passed on as 0
 * minutes, though inside OptionalDefault this control isn't rendered while the rule's default is
 * null.
 */
export function DurationSetting(props: NumberSettingProps & { units: readonly DurationUnit[] }) {
  const { editing, name, label, help, units } = props;
  return (
    <DurationField
      label={label}
      minutes={editing.policy[name] ?? 0}
      units={units}
      least={platformLimits(editing.policy, name).min}
      error={editing.errors[name]}
      caption={help}
      onChange={(minutes) => editing.change({ [name]: minutes })}
    />
  );
}

interface RequirementSettingProps {
  editing: PlatformPolicyEditing;
  rule: RequirementRule;
  label: string;
}

/**
 * The stored key is the rule's name plus a suffix: password_require_upper reads and writes
 * password_require_upper_default. Turning the switch off doesn't forbid the requirement, it leaves
 * the choice to each Portal, as the chip says.
 */
export function RequirementSetting({ editing, rule, label }: RequirementSettingProps) {
  const isDemanded = editing.policy[`${rule}_default`];
  return (
    <Paper variant="outlined" sx={{ p: 1.5 }}>
      <SwitchWithHelp
        label={label}
        value={isDemanded}
        onChange={(isOn) => editing.change({ [`${rule}_default`]: isOn })}
      />
      <Chip
        size="small"
        color={isDemanded ? 'primary' : undefined}
        variant={isDemanded ? 'filled' : 'outlined'}
        label={isDemanded ? 'Obrigatório para toda a Plataforma' : 'Opcional (Portal decide)'}
      />
    </Paper>
  );
}

interface OptionalDefaultProps {
  editing: PlatformPolicyEditing;
  rule: OptionalRule;
  /** What having no limit means. */
  unlimitedText: string;
  /** The control of the limit. */
  children: ReactNode;
}

/** What a Portal without a value of its own uses, which may be no limit at all. */
export function OptionalDefault({ editing, rule, unlimitedText, children }: OptionalDefaultProps) {
  // Only null means unlimited. A limit of 0 still counts as a limit, so a truthiness check here
  // would hide its control.
  const isLimited = editing.policy[`${rule}_default`] !== null;
  // The switch ignores the state it reports and asks the owner to flip the limit, because turning
  // it on also needs a number to start from.
  return (
    <SettingCard title="Padrão dos Portais">
      <SwitchWithHelp
        label={isLimited ? 'Com limite' : 'Sem limite (padrão)'}
        value={isLimited}
        onChange={() => editing.switchLimit(rule)}
      />
      {isLimited ? children : <Typography variant="body2">{unlimitedText}</Typography>}
    </SettingCard>
  );
}

interface SettingCardProps {
  title: string;
  children: ReactNode;
  /** What the settings mean for Portals. */
  note?: string;
}

export function SettingCard({ title, children, note }: SettingCardProps) {
  // A generated id links the heading to its group and stays unique when several cards share a
  // page, which a fixed id wouldn't.
  const titleId = useId();
  return (
    <Paper variant="outlined" role="group" aria-labelledby={titleId} sx={{ p: 2 }}>
      <Stack spacing={1.5}>
        <Typography id={titleId} component="h3" variant="subtitle1" sx={{ fontWeight: 600 }}>
          {title}
        </Typography>
        {children}
        {note && (
          <Typography variant="body2" color="textSecondary">
            {note}
          </Typography>
        )}
      </Stack>
    </Paper>
  );
}

interface SettingSectionProps {
  title: string;
  description: string;
  /** How many settings stand side by side where there is room. */
  columns?: number;
  children: ReactNode;
}

/** What belongs to one question. */
export function SettingSection({ title, description, columns = 2, children }: SettingSectionProps) {
  // Names the section for assistive technology through its heading. The h2 here sits above the h3
  // of SettingCard, so cards belong inside a section to keep the outline in order.
  const titleId = useId();
  return (
    <section aria-labelledby={titleId}>
      <Typography id={titleId} component="h2" variant="h6">
        {title}
      </Typography>
      <Typography color="textSecondary" sx={{ mb: 1.5 }}>
        {description}
      </Typography>
      <Box
        sx={{ display: 'grid', gridTemplateColumns: { md: `repeat(${columns}, minmax(0, 1fr))` }, gap: 2 }}
      >
        {children}
      </Box>
    </section>
  );
}
