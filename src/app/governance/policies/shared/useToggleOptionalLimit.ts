import { useState } from 'react';

/** Initial values of the limits that can be turned off. */
const INITIAL_LIMITS = {
  absolute_session_minutes: 1440,
  inactivity_minutes: 60,
  max_sessions_per_user: 3,
  max_sessions_per_portal: 500,
};

export type OptionalRule = keyof typeof INITIAL_LIMITS;

export const isOptionalRule = (rule: string): rule is OptionalRule => rule in INITIAL_LIMITS;

/**
 * Returns a function that turns a limit on or off. A limit that is turned on again gets its last value, or `saved` if
 * there is none.
 */
export function useToggleOptionalLimit() {
  const [last, setLast] = useState<Partial<Record<OptionalRule, number>>>({});
  return (rule: OptionalRule, present: number | null, saved: number | null): number | null => {
    if (present === null) return last[rule] ?? saved ?? INITIAL_LIMITS[rule];
    setLast({ ...last, [rule]: present });
    return null;
  };
}
