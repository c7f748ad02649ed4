/** Adds up the new executions that the phone announces, to show them in a single banner. */
import type { NewExecutionsAnnouncement } from '../../../offline/push/newExecutionNews';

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
export function withAnnouncement(
  shown: NewExecutions | null,
  news: NewExecutionsAnnouncement | null,
  contextKey: string,
): NewExecutions | null {
  if (!news?.contextKey || news.contextKey !== contextKey || !(news.count > 0)) return shown;
  const exact = news.exact !== false;
  if (news.accumulatedCount && news.accumulatedCount > 0) {
    return { contextKey, count: news.accumulatedCount, exact };
  }
  if (shown?.contextKey !== contextKey) return { contextKey, count: news.count, exact };
  return { contextKey, count: shown.count + news.count, exact: exact && shown.exact };
}
