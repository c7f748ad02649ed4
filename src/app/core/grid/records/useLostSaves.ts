import { useState } from 'react';
import { LostSaves } from '../../widgets/forms/LostSaves';

/**
 * The unanswered saves of each record, for as long as the screen is open: people may close a form and open it again over
 * a list that is still the old one.
 */
export function useLostSaves<Values extends object>(): (record: { id: string }) => LostSaves<Values> {
  const [saves] = useState(() => new Map<string, LostSaves<Values>>());
  return ({ id }) => {
    const known = saves.get(id) ?? new LostSaves<Values>();
    saves.set(id, known);
    return known;
  };
}
