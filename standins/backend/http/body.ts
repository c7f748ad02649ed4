import { isRecord } from '../../../src/text/data/records';
import { refusedValue, unreadableRequest } from './failures';

/** Reads and validates members of a JSON body. The error for an invalid value names its field. */
export class Body {
  private readonly members: Record<string, unknown>;

  /** Members that weren't sent get the value of the `present` record, for requests that send only changes. */
  constructor(
    body: unknown,
    private readonly present: object = {},
  ) {
    if (!isRecord(body)) throw unreadableRequest();
    this.members = { ...present, ...body };
  }

  has(field: string): boolean {
    return this.members[field] !== undefined;
  }

  value(field: string): unknown {
    return this.members[field];
  }

  /** Keeps blanks around the text, for passwords and tokens. */
  untrimmedText(field: string): string {
    const value = this.members[field];
    if (typeof value !== 'string' || value === '') throw refusedValue('Preencha este campo.', field);
    return value;
  }

  text(field: string): string {
    const value = this.optionalText(field);
    if (value === null) throw refusedValue('Preencha este campo.', field);
    return value;
  }

  /** Returns null for a missing or blank text. */
  optionalText(field: string): string | null {
    const value = this.members[field] ?? '';
    if (typeof value !== 'string') throw refusedValue('Informe um texto.', field);
    return value.trim() || null;
  }

  boolean(field: string): boolean {
    const value = this.members[field];
    if (typeof value !== 'boolean') throw refusedValue('Informe sim ou não.', field);
    return value;
  }

  number(field: string): number {
    const value = this.optionalNumber(field);
    if (value === null) throw refusedValue('Preencha este campo.', field);
    return value;
  }

  optionalNumber(field: string): number | null {
    const value = this.members[field] ?? null;
    if (value !== null && typeof value !== 'number') throw refusedValue('Informe um número.', field);
    return value;
  }

  list(field: string): unknown[] {
    const value = this.members[field];
    if (!Array.isArray(value)) throw refusedValue('Informe uma lista.', field);
    return value;
  }

  /** Accepts one of the values, or the present record's value even if it is no longer offered. */
  choice<Value extends string>(field: string, values: readonly Value[]): Value {
    const chosen = [...values, Reflect.get(this.present, field)].find(
      (value) => value === this.members[field],
    );
    if (chosen === undefined) throw refusedValue('Escolha uma das opções.', field);
    return chosen;
  }
}
