/** Adds up the new executions that the phone announces, to show them in a single banner. */
import type { NewExecutionsAnnouncement } from '../../../offline/push/newExecutionAnnouncements';

export const NEW_EXECUTIONS_BANNER_EVENT = 'tovalin-new-executions-banner';

declare global {
  interface WindowEventMap {
    [NEW_EXECUTIONS_BANNER_EVENT]: CustomEvent<NewExecutionsAnnouncement | null>;
  }
}

export interface NewExecutions {
  contextKey: string;
  count: number;
  exact: boolean;
}

/** Returns the updated banner. Announcements without executions, or for another user or Portal, change nothing. */
export function addAnnouncedExecutions(
  shown: NewExecutions | null,
  announcement: NewExecutionsAnnouncement | null,
  contextKey: string,
): NewExecutions | null {
  if (!announcement?.contextKey || announcement.contextKey !== contextKey || !(announcement.count > 0))
    return shown;
  const exact = announcement.exact !== false;
  if (announcement.accumulatedCount && announcement.accumulatedCount > 0) {
    return { contextKey, count: announcement.accumulatedCount, exact };
  }
  if (shown?.contextKey !== contextKey) return { contextKey, count: announcement.count, exact };
  return { contextKey, count: shown.count + announcement.count, exact: exact && shown.exact };
}
