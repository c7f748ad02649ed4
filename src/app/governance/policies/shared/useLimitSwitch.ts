import { useState } from 'react';

/** With which numbers the limits begin that can be left out altogether. */
const FIRST_NUMBERS = {
  absolute_session_minutes: 1440,
  inactivity_minutes: 60,
  max_sessions_per_user: 3,
  max_sessions_per_portal: 500,
};

export type OptionalRule = keyof typeof FIRST_NUMBERS;

export const isOptionalRule = (rule: string): rule is OptionalRule => rule in FIRST_NUMBERS;

/** Turns a limit on or off. One that is turned on again has its number of before, or the one that is `saved`. */
export function useLimitSwitch() {
  const [last, setLast] = useState<Partial<Record<OptionalRule, number>>>({});
  return (rule: OptionalRule, present: number | null, saved: number | null): number | null => {
    if (present === null) return last[rule] ?? saved ?? FIRST_NUMBERS[rule];
    setLast({ ...last, [rule]: present });
    return null;
  };
}
