/** Counting the new executions that the phone announces, one after the other, into a single message. */

export const NEW_EXECUTIONS_BANNER_EVENT = 'tovalin-new-executions-banner';

export interface NewExecutionsAnnouncement {
  contextKey: string;
  /** How many this announcement adds. */
  count: number;
  /** How many there are in all, where the announcer knows. */
  accumulatedCount?: number;
  /** False when there may be more. */
  exact?: boolean;
}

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

/** Whom news on this device are for: one person, in one Portal, on one server. */
export function pushContextKey(context: { serverId: string; empresaId: string; usuarioId: string }): string {
  return `${context.serverId}:${context.empresaId}:${context.usuarioId}`;
}

/** News for somebody else, or of nothing, leave what is shown as it is. */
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
