/**
 * What the server has made of rows while their list, slow to be read again, still shows them as they were: whatever is
 * opened of a row begins with that. A renewed list brings rows of its own.
 */
export class NewestRows<Row extends object> {
  private readonly next = new WeakMap<Row, Row>();

  of(row: Row): Row {
    const next = this.next.get(row);
    return next ? this.of(next) : row;
  }

  keep(row: Row, made: Row): void {
    this.next.set(this.of(row), { ...made });
  }
}
