/*
 * Renders one section of the platform's policy editor from a description of its settings and
 * cards. Direct settings and the settings inside cards both pass through SettingFields, which
 * shows a switch for a boolean value and a number or duration field for the rest. No policy state
 * is kept here: values and errors come in through the editing object, and edits go back out
 * through its change and switchLimit.
 */
import { Box, Chip, Paper, Stack, Typography } from '@mui/material';
import { useId } from 'react';
import {
  getPlatformSettingLimits,
  type PlatformNumber,
  type PlatformValues,
} from '../../../../client/records/securityPolicy';
import { NumberField } from '../../../core/widgets/forms/fields/NumberField';
import { SwitchWithHelp } from '../../../core/widgets/forms/fields/SwitchWithHelp';
import type { FieldErrors } from '../../../core/widgets/forms/focusFormField';
import { DurationField } from '../shared/DurationField';
import { POLICY_RULES, toPolicyRuleName } from '../shared/policyRules';
import type { OptionalRule } from '../shared/useToggleOptionalLimit';
import type { PlatformCard, PlatformSection, PlatformSetting, PlatformSettings } from './platformSettings';

/** The platform's policy while it is being edited. */
export interface PlatformPolicyEditing {
  /**
   * A number that is null means that its limit is off; 0 is an ordinary value.
   */
  policy: PlatformValues;
  errors: FieldErrors;
  /**
   * Gets only the values that changed, for example { refresh_days_default: 7 }, so the receiver
   * has to merge them into the rest of the policy.
   */
  change: (changed: Partial<PlatformValues>) => void;
  /** Turns the default limit for Portals on or off. */
  switchLimit: (rule: OptionalRule) => void;
}

interface PolicySettingSectionProps {
  editing: PlatformPolicyEditing;
  section: PlatformSection;
}

export function PolicySettingSection({ editing, section }: PolicySettingSectionProps) {
  const { title, description, settings = {}, cards = [] } = section;
  const titleId = useId();
  // Three settings, such as the password lengths, share one row. Other counts use two columns, so
  // four requirements form two rows of two, and a section with cards only (0 settings) also gets
  // two.
  const inRow = Object.keys(settings).length === 3 ? 3 : 2;
  return (
    <section aria-labelledby={titleId}>
      <Typography id={titleId} component="h2" variant="h6">
        {title}
      </Typography>
      <Typography color="textSecondary" sx={{ mb: 2 }}>
        {description}
      </Typography>
      <Box sx={{ display: 'grid', gridTemplateColumns: { md: `repeat(${inRow}, minmax(0, 1fr))` }, gap: 2 }}>
        <SettingFields editing={editing} settings={settings} />
        {cards.map((card) => (
          <SettingCard key={card.title} editing={editing} card={card} />
        ))}
      </Box>
    </section>
  );
}

function SettingCard({ editing, card }: { editing: PlatformPolicyEditing; card: PlatformCard }) {
  const { title, settings, note, unlimitedText } = card;
  const titleId = useId();
  // The first setting stands for the whole card: its value decides whether the card is limited,
  // and the switch acts on its rule. A limit that can be turned off must therefore come first.
  // Without settings the name is empty and its value undefined, not null, so the card counts as
  // limited.
  const [name = ''] = Object.keys(settings);
  const isLimited = editing.policy[name as PlatformNumber] !== null;
  return (
    <Paper variant="outlined" role="group" aria-labelledby={titleId} sx={{ p: 2 }}>
      <Stack spacing={2}>
        <Typography id={titleId} component="h3" variant="subtitle1" sx={{ fontWeight: 600 }}>
          {title}
        </Typography>
        {unlimitedText && (
          <SwitchWithHelp
            label={isLimited ? 'Com limite' : 'Sem limite (padrão)'}
            value={isLimited}
            onChange={() => editing.switchLimit(toPolicyRuleName(name) as OptionalRule)}
          />
        )}
        {isLimited ? (
          <SettingFields editing={editing} settings={settings} />
        ) : (
          <Typography variant="body2">{unlimitedText}</Typography>
        )}
        {note && (
          <Typography variant="body2" color="textSecondary">
            {note}
          </Typography>
        )}
      </Stack>
    </Paper>
  );
}

function SettingFields({
  editing,
  settings,
}: {
  editing: PlatformPolicyEditing;
  settings: PlatformSettings;
}) {
  // Fields appear in the order in which the keys are written in the settings object.
  return Object.entries(settings).map(([key, setting]) => {
    const name = key as keyof PlatformValues;
    const value = editing.policy[name];
    // The current value picks the control, not the name. A null is not a boolean, so a number
    // without a limit still goes to the number field.
    return typeof value === 'boolean' ? (
      <RequirementSwitch
        key={name}
        label={setting[0]}
        isRequired={value}
        onChange={(isOn) => editing.change({ [name]: isOn })}
      />
    ) : (
      <NumberSettingField key={name} editing={editing} name={name as PlatformNumber} setting={setting} />
    );
  });
}

interface NumberSettingFieldProps {
  editing: PlatformPolicyEditing;
  name: PlatformNumber;
  setting: PlatformSetting;
}

function NumberSettingField({ editing, name, setting }: NumberSettingFieldProps) {
  const { policy, errors, change } = editing;
  const { unit, units: usualUnits } = POLICY_RULES[toPolicyRuleName(name)];
  // Units given with the setting win over those of its rule. If neither has any, the plain number
  // field below is used.
  const [label, help, units = usualUnits] = setting;
  // A null is shown as 0, so a help function receives a number in that case as well.
  const value = policy[name] ?? 0;
  const field = { label, error: errors[name], caption: typeof help === 'function' ? help(value) : help };
  if (units) {
    // The lower bound comes from the policy in the form, so it can move when a related minimum is
    // edited.
    const { min } = getPlatformSettingLimits(policy, name);
    const type = (minutes: number) => change({ [name]: minutes });
    return <DurationField {...field} minutes={value} units={units} least={min} onChange={type} />;
  }
  // An emptied field is stored as 0 and not as null, because null would turn the limit off.
  // Validation can then report it: 0 for refresh_days_default gives "Padrão deve estar entre 1 e
  // 30 dias". Only min and dias are passed on as a unit.
  return (
    <NumberField
      {...field}
      size="small"
      isWhole
      unit={unit === 'min' || unit === 'dias' ? unit : undefined}
      value={value}
      onChange={(number) => change({ [name]: number ?? 0 })}
    />
  );
}

interface RequirementSwitchProps {
  label: string;
  isRequired: boolean;
  onChange: (isOn: boolean) => void;
}

function RequirementSwitch({ label, isRequired, onChange }: RequirementSwitchProps) {
  return (
    <Paper variant="outlined" sx={{ p: 1.5 }}>
      <SwitchWithHelp label={label} value={isRequired} onChange={onChange} />
      <Chip
        size="small"
        color={isRequired ? 'primary' : undefined}
        variant={isRequired ? 'filled' : 'outlined'}
        label={isRequired ? 'Obrigatório para toda a Plataforma' : 'Opcional (Portal decide)'}
      />
    </Paper>
  );
}
