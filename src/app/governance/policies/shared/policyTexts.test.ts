import { describe, expect, it } from 'vitest';
import { chooseDurationUnit, durationText, formatMinutes } from './durations';
import { policyValueText } from './policyRules';

describe('spans of time', () => {
  it.each([
    [null, 'Sem limite'],
    [1, '1 minuto'],
    [60, '1 hora (60 min)'],
    [90, '1h 30min (90 min)'],
    [1440, '1 dia (1.440 min)'],
    [1500, '1.0 dias (1.500 min)'],
    [129_600, '90 dias (129.600 min)'],
  ])('%s minutes read "%s"', (minutes, text) => {
    expect(durationText(minutes)).toBe(text);
  });

  it.each([
    [45, '45 min'],
    [90, '90 min (1h 30m)'],
    [120, '120 min (2 horas)'],
    [1440, '1440 min (1 dia)'],
  ])('%s minutes read "%s" where a rule is compared', (minutes, text) => {
    expect(formatMinutes(minutes)).toBe(text);
  });

  it.each([
    ['two hours are no whole days', 120, 'dias', ['minutos', 'horas', 'dias'], 'horas'],
    ['a finer unit may be chosen', 1440, 'minutos', ['minutos', 'horas', 'dias'], 'minutos'],
    ['nothing divides it', 90, 'dias', ['dias', 'horas'], 'dias'],
  ] as const)('%s', (_case, minutes, chosen, units, shown) => {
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
] as const)('%s with %s reads "%s"', (rule, value, text) => {
  expect(policyValueText(rule, value)).toBe(text);
});
