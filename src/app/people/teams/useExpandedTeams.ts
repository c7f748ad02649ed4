import { useState } from 'react';
import type { TeamRecord } from '../../../client/records/people/team';

const STORAGE_KEY = 'tovalin:teams:expanded';

function readExpandedTeams(): string[] {
  try {
    const stored: unknown = JSON.parse(sessionStorage.getItem(STORAGE_KEY) ?? '[]');
    return Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : [];
  } catch {
    return [];
  }
}

/** Expanded teams, kept until the tab is closed, so that the page looks the same after leaving it. */
export function useExpandedTeams() {
  const [ids, setIds] = useState(readExpandedTeams);

  function storeExpandedTeams(next: string[]) {
    setIds(next);
    try {
      sessionStorage.setItem(STORAGE_KEY, JSON.stringify(next));
    } catch {
      // storage full or blocked: next time, all teams are collapsed
    }
  }

  return {
    has: (id: string) => ids.includes(id),
    toggle: (id: string) =>
      storeExpandedTeams(ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id]),
    /** Expands a team and its ancestors, to show a team that was saved below it. */
    expandWithAncestors(teams: TeamRecord[], teamId: string | null) {
      const parentOf = (id: string) => teams.find((team) => team.id === id)?.equipe_pai_id;
      const way: string[] = [];
      for (let id = teamId; id && !way.includes(id); id = parentOf(id) ?? null) way.push(id);
      storeExpandedTeams([...new Set([...ids, ...way])]);
    },
  };
}
