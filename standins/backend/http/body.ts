import { isRecord } from '../../../src/text/data/records';
import { Failure, refusedValue } from './failures';

/** Members of a JSON body, read one by one; a value that is refused names its field. */
export class Body {
  private readonly members: Record<string, unknown>;

  /** A member that was not sent has the value of the present record, for calls that bring only what changes. */
  constructor(
    body: unknown,
    private readonly present: object = {},
  ) {
    if (!isRecord(body)) throw new Failure(400, 'INVALID_REQUEST', 'A requisição não pôde ser lida.');
    this.members = { ...present, ...body };
  }

  has(field: string): boolean {
    return this.members[field] !== undefined;
  }

  value(field: string): unknown {
    return this.members[field];
  }

  /** As it was typed, for passwords and tokens. */
  verbatim(field: string): string {
    const value = this.members[field];
    if (typeof value !== 'string' || value === '') throw refusedValue('Preencha este campo.', field);
    return value;
  }

  text(field: string): string {
    const value = this.optionalText(field);
    if (value === null) throw refusedValue('Preencha este campo.', field);
    return value;
  }

  /** Null for nothing and for blanks. */
  optionalText(field: string): string | null {
    const value = this.members[field] ?? '';
    if (typeof value !== 'string') throw refusedValue('Informe um texto.', field);
    return value.trim() || null;
  }

  flag(field: string): boolean {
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

  /** The present value may stay, whichever it is. */
  choice<Value extends string>(field: string, values: readonly Value[]): Value {
    const chosen = [...values, Reflect.get(this.present, field)].find(
      (value) => value === this.members[field],
    );
    if (chosen === undefined) throw refusedValue('Escolha uma das opções.', field);
    return chosen;
  }
}
