/**
 * Schemas for records from outside, such as the server and the Android shell. Parsing replaces members that are
 * missing, null or invalid by defaults, so that the rest of the program can rely on complete records. Types are
 * inferred from the schema:
 *
 *     export const classification = record({ id, nome: text(), cor: text('#607d8b'), ativo: flag(true) });
 *     export type Classification = Infer<typeof classification>;
 *
 * Members that a schema doesn't name are kept, as records are sent back to the server when they are saved.
 */
import { isRecord } from './records';

/** Result of parsing a value that doesn't fit the schema. */
const INVALID = Symbol('nonsense');

export interface Schema<Value> {
  parse(sent: unknown): Value | typeof INVALID;
  /** Schemas of a record's members, or of each item in a list or dictionary. */
  members?: Members;
  item?: Schema<unknown>;
  /** Other names that the value may have in its record. */
  otherNames?: readonly string[];
}

type Members = Record<string, Schema<unknown>>;

/** Type of the values that a schema returns. */
export type Infer<D> = D extends Schema<infer Value> ? Value : never;

type OptionalNames<M extends Members> = {
  [Name in keyof M]: undefined extends Infer<M[Name]> ? Name : never;
}[keyof M];
type ParsedRecord<M extends Members> = { [Name in Exclude<keyof M, OptionalNames<M>>]: Infer<M[Name]> } & {
  [Name in OptionalNames<M>]?: Infer<M[Name]>;
};
/** Expands the type, so that editors and compiler errors show its members. */
type Expand<Type> = { [Name in keyof Type]: Type[Name] } & {};

export interface RecordSchema<M extends Members> extends Schema<Expand<ParsedRecord<M>>> {
  /** Used to extend the schema: `record({ ...target.members, distancia: number() })`. */
  members: M;
}

/** Returns the parsed value; undefined if the value as a whole is invalid. */
export function parse<Value>(schema: Schema<Value>, sent: unknown): Value | undefined {
  const value = schema.parse(sent);
  return value === INVALID ? undefined : value;
}

const anyText = createSchema((sent) => {
  if (typeof sent === 'number') return String(sent);
  return typeof sent === 'string' ? sent : INVALID;
});

/**
 * Schemas of required members. If one is invalid, so is the whole record, and lists leave it out. Only for members
 * without which a record is useless.
 */
export const required = {
  text: createSchema((sent) => {
    const value = anyText.parse(sent);
    return value === INVALID || value.trim() === '' ? INVALID : value;
  }),
  /** Also accepts a number that is sent as text. */
  number: createSchema((sent) => {
    const value = typeof sent === 'string' && sent.trim() ? Number(sent) : sent;
    return typeof value === 'number' && Number.isFinite(value) ? value : INVALID;
  }),
  flag: createSchema((sent) => {
    if (typeof sent === 'boolean') return sent;
    return sent === 'true' || sent === 'false' ? sent === 'true' : INVALID;
  }),
  list: <Item>(item: Schema<Item>): Schema<Item[]> => ({
    ...list(item),
    parse: (sent) => (Array.isArray(sent) ? list(item).parse(sent) : INVALID),
  }),
  /** Accepts only these `words`, in capital or small letters. */
  choice: <const Word extends string>(words: readonly Word[]) =>
    createSchema(
      (sent) => words.find((word) => word === sent || word === String(sent).trim().toUpperCase()) ?? INVALID,
    ),
  /**
   * For records that are sent back to the server: keeps words that only a newer server knows. Code that depends on the
   * word parses it as a `choice`.
   */
  choiceOrUnknown: (words: readonly string[]): Schema<string> => union(required.choice(words), required.text),
};

export const id = required.text;

// `defaultValue` replaces missing and invalid values; if omitted, it is an empty text, 0 or false

export function text(defaultValue?: string): Schema<string>;
export function text(defaultValue: null): Schema<string | null>;
export function text(defaultValue: string | null = '') {
  return withDefault(anyText, defaultValue);
}

export function number(defaultValue?: number): Schema<number>;
export function number(defaultValue: null): Schema<number | null>;
export function number(defaultValue: number | null = 0) {
  return withDefault(required.number, defaultValue);
}

export function flag(defaultValue?: boolean): Schema<boolean>;
export function flag(defaultValue: null): Schema<boolean | null>;
export function flag(defaultValue: boolean | null = false) {
  return withDefault(required.flag, defaultValue);
}

export const choice = <const Word extends string, const Default extends Word | null>(
  words: readonly Word[],
  defaultValue: Default,
): Schema<Word | Default> => withDefault(required.choice(words), defaultValue);

export const choiceOrUnknown = <const Default extends string | null>(
  words: readonly string[],
  defaultValue: Default,
): Schema<string | Default> => withDefault(required.choiceOrUnknown(words), defaultValue);

/** A missing list becomes an empty one. Invalid items are left out. */
export function list<Item>(item: Schema<Item>): Schema<Item[]> {
  return {
    item,
    parse(sent) {
      if (!Array.isArray(sent)) return [];
      const items = sent.map(item.parse);
      if (items.every((value, index) => value === sent[index])) return sent;
      return items.filter((value) => value !== INVALID);
    },
  };
}

/** Values by name, such as a Portal's own terms. Invalid values are left out. */
export function dictionary<Value>(item: Schema<Value>): Schema<Record<string, Value>> {
  return {
    item,
    parse(sent) {
      if (!isRecord(sent)) return {};
      const entries = Object.entries(sent).map(([name, value]) => [name, item.parse(value)] as const);
      const isSound = entries.every(([name, value]) => value === sent[name]);
      const sound = isSound ? sent : Object.fromEntries(entries.filter(([, value]) => value !== INVALID));
      return sound as Record<string, Value>;
    },
  };
}

/**
 * Schema of a record. Inside another record, wrap it in `orDefaults`, `orNull` or `optional` to say what replaces a
 * missing one.
 */
export function record<M extends Members>(members: M): RecordSchema<M> {
  const descriptions = Object.entries(members);
  let defaults: object | undefined;
  return {
    members,
    parse(sent) {
      if (!isRecord(sent)) return INVALID;
      let parsed = sent;
      for (const [name, description] of descriptions) {
        const value = description.parse(findMemberValue(sent, name, description));
        if (value === INVALID) return INVALID;
        if (value === sent[name]) continue;
        // copy the record only if a member changes, and with all defaults at once: adding members one by one is slow in
        // long lists
        if (parsed === sent) {
          defaults ??= buildDefaultValues(members);
          parsed = { ...defaults, ...sent };
        }
        if (value === undefined) delete parsed[name];
        else parsed[name] = value;
      }
      return parsed as Infer<RecordSchema<M>>;
    },
  };
}

/** Returns the defaults of all members that have one. */
function buildDefaultValues(members: Members): object {
  const defaults = Object.entries(members).map(([name, description]) => [
    name,
    parse(description, undefined),
  ]);
  return Object.fromEntries(defaults.filter(([, value]) => value !== undefined));
}

/** Returns the value sent under `name` or, if that is empty, under an alias. */
function findMemberValue(
  sent: Record<string, unknown>,
  name: string,
  { otherNames }: Schema<unknown>,
): unknown {
  const hasValue = (candidate: string) => !isMissing(sent[candidate]) && sent[candidate] !== '';
  return sent[(otherNames && [name, ...otherNames].find(hasValue)) ?? name];
}

const isMissing = (sent: unknown) => sent === undefined || sent === null;

/** For members that some servers name differently: `codigo: withAliases(text(), 'codigo_externo')`. */
export function withAliases<D extends Schema<unknown>>(description: D, ...otherNames: string[]): D {
  return { ...description, otherNames };
}

/** Replaces a missing or invalid value by `defaultValue`. */
export function withDefault<Value, Default>(
  description: Schema<Value>,
  defaultValue: Default,
): Schema<Value | Default> {
  return {
    ...description,
    parse(sent) {
      const value = description.parse(sent);
      return value === INVALID ? defaultValue : value;
    },
  };
}

/** Parses a missing value as null, also for lists and dictionaries, which would be empty otherwise. */
export const orNull = <Value>(description: Schema<Value>): Schema<Value | null> =>
  withDefaultIfMissing(description, null);

/** Leaves the member out if it is missing or invalid. */
export const optional = <Value>(description: Schema<Value>): Schema<Value | undefined> =>
  withDefaultIfMissing(description, undefined);

function withDefaultIfMissing<Value, Default>(description: Schema<Value>, defaultValue: Default) {
  const either = withDefault(description, defaultValue);
  return { ...either, parse: (sent: unknown) => (isMissing(sent) ? defaultValue : either.parse(sent)) };
}

/** Parses a missing record as an empty one, so that each member gets its default. */
export function orDefaults<D extends Schema<object>>(description: D): D {
  return { ...description, parse: (sent: unknown) => description.parse(isRecord(sent) ? sent : {}) };
}

/** Uses the first schema that accepts the value, for records of several kinds. */
export function union<const Ds extends readonly Schema<unknown>[]>(
  ...schemas: Ds
): Schema<Infer<Ds[number]>> {
  return createSchema((sent) => {
    for (const { parse } of schemas) {
      const value = parse(sent);
      if (value !== INVALID) return value as Infer<Ds[number]>;
    }
    return INVALID;
  });
}

/** Converts the parsed value, for example to derive something from several members. */
export function transform<Value, Next>(
  description: Schema<Value>,
  change: (value: Value) => Next,
): Schema<Next> {
  return {
    ...description,
    parse(sent) {
      const value = description.parse(sent);
      return value === INVALID ? INVALID : change(value);
    },
  };
}

/** Keeps a value as sent, because a digest is computed from it. It is parsed later, when it is used. */
export const unchecked: Schema<unknown> = { parse: (sent) => sent };

function createSchema<Value>(parse: Schema<Value>['parse']): Schema<Value> {
  return { parse };
}
