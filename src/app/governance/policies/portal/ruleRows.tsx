/** A row for each kind of rule. */
import type { NumberRule, RequirementRule } from '../../../../client/records/securityPolicy';
import { NumberField } from '../../../core/widgets/forms/NumberField';
import { SwitchWithHelp } from '../../../core/widgets/forms/SwitchWithHelp';
import { DurationField } from '../shared/DurationField';
import { type DurationUnit, durationText } from '../shared/durations';
import { POLICY_RULES } from '../shared/policyRules';
import type { OptionalRule } from '../shared/useLimitSwitch';
import { type RuleProps, SettingRow } from './SettingRow';

/** What the platform demands stays on, whatever the Portal has chosen before. */
export function RequirementRow(props: RuleProps<RequirementRule>) {
  const { rule, editing } = props;
  // The platform's demand wins: if it is true, the switch is on and disabled, even where the
  // Portal has stored null or false.
  const isDemanded = editing.state.global.defaults[rule];
  // The switch only works while the platform demands nothing, so turning it on stores true and
  // turning it off stores null, which makes the rule count as inherited again.
  const isOn = isDemanded || editing.own[rule] === true;
  return (
    <SettingRow
      {...props}
      range={isDemanded ? 'Obrigatório pela Plataforma' : 'Opcional ou Exigido pelo Portal'}
    >
      <SwitchWithHelp
        label={isDemanded ? 'Exigido pela Plataforma' : isOn ? 'Ativo no Portal' : 'Inativo'}
        value={isOn}
        disabled={isDemanded}
        onChange={(isWanted) => editing.change({ [rule]: isWanted === isDemanded ? null : isWanted })}
      />
    </SettingRow>
  );
}

/** A number that always applies: the platform's, unless the Portal has its own. */
export function NumberRow(props: RuleProps<NumberRule>) {
  const { rule, label, editing } = props;
  const inherited = editing.state.global.defaults[rule];
  const { min, range, unit } = numberLimits(props);

  // An empty field counts as the minimum, and decimals are cut off. A number equal to the
  // platform's is stored as null: with 8 inherited, typing 12 stores 12, and typing 8 again
  // returns the row to inherited. Numbers out of range are passed on unchanged.
  function type(number: number | null) {
    const own = Math.trunc(number ?? min);
    editing.change({ [rule]: own === inherited ? null : own });
  }

  // Needs no onRestore, as SettingRow's own way of setting the rule to null is enough here.
  return (
    <SettingRow {...props} range={range}>
      <NumberField
        aria-label={label}
        size="small"
        unit={unit}
        value={editing.own[rule] ?? inherited}
        error={editing.errors[rule]}
        caption={`Permitido: ${range}`}
        onChange={type}
      />
    </SettingRow>
  );
}

/** A limit that the Portal may have or not, counted in sessions. */
export function OptionalNumberRow(props: RuleProps<OptionalRule>) {
  const { rule, label, editing } = props;
  // Null means that the Portal has no limit of its own, and the number field is then left out.
  const own = editing.own[rule];
  const { min, range, unit } = numberLimits(props);
  // The range "1 a 50" becomes "entre 1 e 50" in this sentence. Restoring can use the same toggle
  // as the switch, because the button is visible only while there is a limit to take away. An
  // emptied field stores the minimum and not null, which would remove the field while the user
  // types.
  return (
    <SettingRow
      {...props}
      range={`Sem limite ou entre ${range.replace(' a ', ' e ')}`}
      onRestore={() => editing.switchLimit(rule)}
    >
      <LimitSwitch {...props} />
      {own !== null && (
        <NumberField
          aria-label={label}
          size="small"
          unit={unit}
          value={own}
          error={editing.errors[rule]}
          caption={`Permitido: ${range}`}
          onChange={(number) => editing.change({ [rule]: Math.trunc(number ?? min) })}
        />
      )}
    </SettingRow>
  );
}

interface OptionalDurationRowProps extends RuleProps<OptionalRule> {
  units: readonly DurationUnit[];
}

/** The same for a span of time. */
export function OptionalDurationRow({ units, ...props }: OptionalDurationRowProps) {
  // The units are split off above, so that the props spread below hold only what SettingRow and
  // LimitSwitch expect.
  const { rule, label, editing } = props;
  const own = editing.own[rule];
  // Without limits from the server the range runs from 1 minute to 90 days (129,600 / 1440). The
  // minimum also serves as the value of an emptied field.
  const { min = 1, max = 129_600 } = editing.state.effective.fields[rule]?.limits ?? {};
  // The caption shows the exact span where the field rounds: 100 minutes read "1h 40min (100
  // min)".
  return (
    <SettingRow
      {...props}
      range={`Sem limite ou entre ${durationText(min)} e ${durationText(max)}`}
      onRestore={() => editing.switchLimit(rule)}
    >
      <LimitSwitch {...props} />
      {own !== null && (
        <DurationField
          aria-label={label}
          minutes={own}
          units={units}
          least={min}
          error={editing.errors[rule]}
          caption={`Equivale a ${durationText(own)}`}
          onChange={(minutes) => editing.change({ [rule]: minutes })}
        />
      )}
    </SettingRow>
  );
}

function LimitSwitch({ rule, editing }: RuleProps<OptionalRule>) {
  // The switch keeps no state of its own. It ignores the value it is given and toggles, so its
  // position changes only once the policy has.
  const isLimited = editing.own[rule] !== null;
  return (
    <SwitchWithHelp
      label={isLimited ? 'Com limite' : 'Sem limite'}
      value={isLimited}
      onChange={() => editing.switchLimit(rule)}
    />
  );
}

function numberLimits({ rule, editing }: RuleProps<NumberRule>) {
  // Each bound has its own fallback, used for the displayed range and for emptied fields.
  // validatePortalPolicy reads the limits itself and doesn't know these fallbacks.
  const { min = 1, max = 10_000 } = editing.state.effective.fields[rule]?.limits ?? {};
  const { unit } = POLICY_RULES[rule];
  return { min, unit, range: `${min} a ${max} ${unit}` };
}
