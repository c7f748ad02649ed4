/*
 * Fixes the exact Portuguese texts for durations and policy values in tables of examples. Minutes
 * have two formats that must stay distinct: durationText puts the readable form first,
 * formatMinutes the number of minutes.
 */
import { describe, expect, it } from 'vitest';
import { chooseDurationUnit, durationText, formatMinutes } from './durations';
import { policyValueText } from './policyRules';

describe('durations', () => {
  // 1500 minutes are about 1.04 days, so the text has one rounded decimal and the plural, "1.0
  // dias".
  it.each([
    [null, 'Sem limite'],
    [1, '1 minuto'],
    [60, '1 hora (60 min)'],
    [90, '1h 30min (90 min)'],
    [1440, '1 dia (1.440 min)'],
    [1500, '1.0 dias (1.500 min)'],
    [129_600, '90 dias (129.600 min)'],
  ])('shows a time limit of %s minutes as "%s"', (minutes, text) => {
    expect(durationText(minutes)).toBe(text);
  });

  it.each([
    [45, '45 min'],
    [90, '90 min (1h 30m)'],
    [120, '120 min (2 horas)'],
    [1440, '1440 min (1 dia)'],
  ])('the table of policy rules shows a time of %s minutes as "%s"', (minutes, text) => {
    expect(formatMinutes(minutes)).toBe(text);
  });

  // 120 minutes would fit "minutos" too, but the larger "horas" is expected. 90 minutes are
  // neither whole days nor whole hours, so the chosen unit stays.
  it.each([
    ['the time isn’t a whole number of days', 120, 'dias', ['minutos', 'horas', 'dias'], 'horas'],
    ['the user has chosen minutes', 1440, 'minutos', ['minutos', 'horas', 'dias'], 'minutos'],
    ['no unit fits', 90, 'dias', ['dias', 'horas'], 'dias'],
  ] as const)('a field for a time limit uses the unit $4 if %s', (_case, minutes, chosen, units, shown) => {
    expect(chooseDurationUnit(minutes, chosen, units)).toBe(shown);
  });
});

it.each([
  ['inactivity_minutes', null, 'Sem limite (Padrão)'],
  ['password_require_upper', true, 'Ativado'],
  ['absolute_session_minutes', 60, '60 min (1 hora)'],
  ['refresh_days', 1, '1 dia'],
  ['max_sessions_per_user', 5, '5 sessões'],
  ['max_sessions_per_user', 1, '1 sessão'],
] as const)('shows the policy rule %s with the value %s as "%s"', (rule, value, text) => {
  expect(policyValueText(rule, value)).toBe(text);
});
