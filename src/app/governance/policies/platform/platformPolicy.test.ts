/*
 * Checks validatePlatformPolicy with a valid first policy in which each case replaces a few
 * values, and compares the complete set of messages.
 */
import { expect, it } from 'vitest';
import { FIRST_PLATFORM_POLICY } from '../../../../../standins/backend/data/policies';
import type { PlatformValues } from '../../../../client/records/securityPolicy';
import { validatePlatformPolicy } from './platformPolicy';

// Each row holds the case's name, the changed values and the expected errors; $2 in the title
// prints the third of these, counted from 0.
it.each<[string, Partial<PlatformValues>, object]>([
  ['no inactivity limit', { inactivity_minutes_default: null }, {}],
  [
    'a maximum of 0, which also makes its default invalid',
    { login_max_attempts_max: 0 },
    {
      login_max_attempts_max: 'Limite deve estar entre 1 e 100',
      login_max_attempts_default: 'Padrão deve estar entre 1 e 0',
    },
  ],
  [
    'a minimum above the default',
    { password_min_length_min: 12 },
    { password_min_length_default: 'Padrão deve estar entre 12 e 64' },
  ],
  [
    'a time window below its minimum',
    { login_window_minutes_default: 4 },
    { login_window_minutes_default: 'Padrão deve ser no mínimo 5 min (máx 1440)' },
  ],
  [
    'durations outside of their limits',
    { absolute_session_minutes_max: 129_601, refresh_days_default: 0, access_token_minutes_default: 16 },
    {
      absolute_session_minutes_max: 'Limite deve estar entre 60 e 129600 min (90 dias)',
      refresh_days_default: 'Padrão deve estar entre 1 e 30 dias',
      access_token_minutes_default: 'Padrão deve estar entre 5 e 15 min',
    },
  ],
])('a platform policy with %s has the errors $2', (_case, changed, errors) => {
  // The whole object is compared, so an additional error on another setting fails the case too.
  // This is how the maximum of 0 shows that its default becomes invalid as well.
  expect(validatePlatformPolicy({ ...FIRST_PLATFORM_POLICY, ...changed })).toEqual(errors);
});
