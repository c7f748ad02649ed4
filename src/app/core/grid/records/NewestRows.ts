import type { QueryClient } from '@tanstack/react-query';
import { isRecord } from '../../../../text/data/records';

/**
 * What the server has made of rows while their list, slow to be read again, still shows them as they were: whatever is
 * opened of a row begins with that. A renewed list brings rows of its own.
 */
export class NewestRows<Row extends { id: string }> {
  private readonly next = new WeakMap<Row, Row>();

  constructor(private readonly queries: QueryClient) {}

  of(row: Row): Row {
    const next = this.next.get(row);
    return next ? this.of(next) : row;
  }

  keep(row: Row, made: Row): void {
    // the list may have been renewed since the row was opened, and shows another one by now
    const outdated = new Set([row, ...this.listed(row.id)].map((known) => this.of(known)));
    const newest = { ...made };
    for (const known of outdated) this.next.set(known, newest);
  }

  private listed(id: string): Row[] {
    const lists = this.queries.getQueriesData({}).map(([, data]) => (isRecord(data) ? data.rows : data));
    return lists.flatMap((rows) => (Array.isArray(rows) ? rows.filter((row) => row?.id === id) : []));
  }
}
