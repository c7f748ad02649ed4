/*
 * Turns one policy rule into the input that fits it, and translates between what the input shows
 * and what the Portal stores. The kind of rule picks one of three rows, each of which puts its
 * input inside PolicyRuleSetting for the label, the range and the restore button. All rows read
 * the Portal's own values and the platform's from the shared editing object and send back one
 * changed key at a time. A null in the own values means that the Portal has set nothing itself.
 */
import {
  isRequirementRule,
  type NumberRule,
  type RequirementRule,
} from '../../../../client/records/securityPolicy';
import { NumberField } from '../../../core/widgets/forms/fields/NumberField';
import { SwitchWithHelp } from '../../../core/widgets/forms/fields/SwitchWithHelp';
import { DurationField } from '../shared/DurationField';
import { durationText } from '../shared/durations';
import { POLICY_RULES } from '../shared/policyRules';
import { isOptionalRule, type OptionalRule } from '../shared/useToggleOptionalLimit';
import { PolicyRuleSetting, type RuleProps } from './PolicyRuleSetting';

/** Shows a policy rule with a suitable input: a switch, a number or an optional limit. */
export function PolicyRuleRow(props: RuleProps) {
  const { rule } = props;
  // The two checks also narrow the type, so the rule is passed again after the spread, which would
  // otherwise carry the wide type. Whatever is neither a requirement nor optional ends up as a
  // plain number.
  if (isRequirementRule(rule)) return <RequirementRuleRow {...props} rule={rule} />;
  return isOptionalRule(rule) ? (
    <LimitRuleRow {...props} rule={rule} />
  ) : (
    <NumberRuleRow {...props} rule={rule} />
  );
}

/** A requirement of the platform stays on, even if the Portal had turned it off before. */
function RequirementRuleRow(props: RuleProps<RequirementRule>) {
  const { rule, editing } = props;
  const isRequired = editing.state.global.defaults[rule];
  // Null counts as off here. As the switch is disabled while the platform demands the rule, a
  // change can only store true when turned on, or null when turned off; false is never written.
  const isOn = isRequired || editing.own[rule] === true;
  return (
    <PolicyRuleSetting
      {...props}
      range={isRequired ? 'Obrigatório pela Plataforma' : 'Opcional ou Exigido pelo Portal'}
    >
      <SwitchWithHelp
        label={isRequired ? 'Exigido pela Plataforma' : isOn ? 'Ativo no Portal' : 'Inativo'}
        value={isOn}
        disabled={isRequired}
        onChange={(isWanted) => editing.change({ [rule]: isWanted === isRequired ? null : isWanted })}
      />
    </PolicyRuleSetting>
  );
}

/** A number that always applies: the platform's default, unless the Portal has its own. */
function NumberRuleRow(props: RuleProps<NumberRule>) {
  const { rule, label, editing } = props;
  const inherited = editing.state.global.defaults[rule];
  const { min, max, unit } = getRuleLimits(props);
  const range = `${min} a ${max} ${unit}`;

  // Typing the platform's value removes the Portal's own one, so the rule follows the platform
  // again. With an inherited 8 and a minimum of 6, typing 10 stores 10, typing 8 stores null, and
  // clearing the field stores 6. Numbers out of range are stored as typed.
  function type(number: number | null) {
    editing.change({ [rule]: number === inherited ? null : (number ?? min) });
  }

  return (
    <PolicyRuleSetting {...props} range={range}>
      <NumberField
        aria-label={label}
        size="small"
        isWhole
        unit={unit}
        value={editing.own[rule] ?? inherited}
        error={editing.errors[rule]}
        caption={`Permitido: ${range}`}
        onChange={type}
      />
    </PolicyRuleSetting>
  );
}

/** A maximum number of sessions or a maximum duration, which the Portal can turn off. */
function LimitRuleRow(props: RuleProps<OptionalRule>) {
  const { rule, label, editing } = props;
  const own = editing.own[rule];
  const { min, max, unit, units } = getRuleLimits(props);
  // Also serves as the restore action. That button is visible only while the Portal has its own
  // limit, so flipping the switch from there turns the limit off.
  const switchLimit = () => editing.switchLimit(rule);
  // Rules with units are durations in minutes and are written out as such; the others are counts
  // followed by their unit.
  const range = units ? `${durationText(min)} e ${durationText(max)}` : `${min} e ${max} ${unit}`;
  const field = { 'aria-label': label, error: editing.errors[rule] };
  return (
    <PolicyRuleSetting {...props} range={`Sem limite ou entre ${range}`} onRestore={switchLimit}>
      <SwitchWithHelp
        label={own === null ? 'Sem limite' : 'Com limite'}
        value={own !== null}
        onChange={switchLimit}
      />
      {own !== null && units && (
        <DurationField
          {...field}
          minutes={own}
          units={units}
          least={min}
          caption={`Equivale a ${durationText(own)}`}
          onChange={(minutes) => editing.change({ [rule]: minutes })}
        />
      )}
      {own !== null && !units && (
        <NumberField
          {...field}
          size="small"
          isWhole
          unit={unit}
          value={own}
          caption={`Permitido: ${min} a ${max} ${unit}`}
          onChange={(number) => editing.change({ [rule]: number ?? min })}
        />
      )}
    </PolicyRuleSetting>
  );
}

function getRuleLimits({ rule, editing }: RuleProps<NumberRule>) {
  const { unit, units } = POLICY_RULES[rule];
  // The defaults step in when the state has no limits for the rule: 1 to 129600 minutes, which is
  // 90 days, for durations, and 1 to 10000 for counts. They replace only undefined, so a null
  // bound would pass through.
  const { min = 1, max = units ? 129_600 : 10_000 } = editing.state.effective.fields[rule]?.limits ?? {};
  return { min, max, unit, units };
}
