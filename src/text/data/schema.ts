/**
 * The words in which records of the server and of the phone's shell are described. Whatever comes from outside is read
 * by such a description at the door: a member that is missing, null or makes no sense becomes what stands for it, so
 * that everybody behind the door finds each record whole. Its type comes from the description, too:
 *
 *     export const classification = record({ id, nome: text(), cor: text('#607d8b'), ativo: flag(true) });
 *     export type Classification = Read<typeof classification>;
 *
 * Members that a description doesn't name pass through, as records go back to the server with the next save.
 */
import { isRecord } from './records';

/** What can't be taken for the value that was asked for. */
const INVALID = Symbol('nonsense');

export interface Schema<Value> {
  parse(sent: unknown): Value | typeof INVALID;
  /** What a record, each item of a list, or each entry of a dictionary holds. */
  members?: Members;
  item?: Schema<unknown>;
  /** Under which other names the value may come, in the record that it belongs to. */
  otherNames?: readonly string[];
}

type Members = Record<string, Schema<unknown>>;

/** The type of what a description reads. */
export type Infer<D> = D extends Schema<infer Value> ? Value : never;

type OptionalNames<M extends Members> = {
  [Name in keyof M]: undefined extends Infer<M[Name]> ? Name : never;
}[keyof M];
type Whole<M extends Members> = { [Name in Exclude<keyof M, OptionalNames<M>>]: Infer<M[Name]> } & {
  [Name in OptionalNames<M>]?: Infer<M[Name]>;
};
/** Written out, so that people and messages of the compiler see the members and not how they were put together. */
type Plain<Type> = { [Name in keyof Type]: Type[Name] } & {};

export interface RecordSchema<M extends Members> extends Schema<Plain<Whole<M>>> {
  /** For records that hold the same and more: `record({ ...target.members, distancia: number() })`. */
  members: M;
}

/** What was sent as this description has it, or nothing when it makes no sense at all. */
export function parse<Value>(schema: Schema<Value>, sent: unknown): Value | undefined {
  const value = schema.parse(sent);
  return value === INVALID ? undefined : value;
}

const anyText = schemaOf((sent) => {
  if (typeof sent === 'number') return String(sent);
  return typeof sent === 'string' ? sent : INVALID;
});

/**
 * A record without something that must be there makes no sense itself: a list leaves it out, and shows the others. So
 * only what nobody can do without is asked for in this way.
 */
export const required = {
  text: schemaOf((sent) => {
    const value = anyText.parse(sent);
    return value === INVALID || value.trim() === '' ? INVALID : value;
  }),
  /** Also one that comes as text. */
  number: schemaOf((sent) => {
    const value = typeof sent === 'string' && sent.trim() ? Number(sent) : sent;
    return typeof value === 'number' && Number.isFinite(value) ? value : INVALID;
  }),
  flag: schemaOf((sent) => {
    if (typeof sent === 'boolean') return sent;
    return sent === 'true' || sent === 'false' ? sent === 'true' : INVALID;
  }),
  list: <Item>(item: Schema<Item>): Schema<Item[]> => ({
    ...list(item),
    parse: (sent) => (Array.isArray(sent) ? list(item).parse(sent) : INVALID),
  }),
  /** One of these words, in capitals or not. */
  choice: <const Word extends string>(words: readonly Word[]) =>
    schemaOf(
      (sent) => words.find((word) => word === sent || word === String(sent).trim().toUpperCase()) ?? INVALID,
    ),
  /**
   * For records that go back to the server with the next save: a word that only a newer server knows stays as it is.
   * Whoever shows it, or goes by it, reads it as a `choice`.
   */
  openChoice: (words: readonly string[]): Schema<string> => union(required.choice(words), required.text),
};

export const id = required.text;

// what stands for such a value where it is missing: an empty text, 0 and false, unless it is said

export function text(absent?: string): Schema<string>;
export function text(absent: null): Schema<string | null>;
export function text(absent: string | null = '') {
  return withDefault(anyText, absent);
}

export function number(absent?: number): Schema<number>;
export function number(absent: null): Schema<number | null>;
export function number(absent: number | null = 0) {
  return withDefault(required.number, absent);
}

export function flag(absent?: boolean): Schema<boolean>;
export function flag(absent: null): Schema<boolean | null>;
export function flag(absent: boolean | null = false) {
  return withDefault(required.flag, absent);
}

export const choice = <const Word extends string, const Absent extends Word | null>(
  words: readonly Word[],
  absent: Absent,
): Schema<Word | Absent> => withDefault(required.choice(words), absent);

export const openChoice = <const Absent extends string | null>(
  words: readonly string[],
  absent: Absent,
): Schema<string | Absent> => withDefault(required.openChoice(words), absent);

/** No list is an empty one. Items that make no sense are left out. */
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

/** Values by their names, such as a Portal's words. Those that make no sense are left out. */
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

/** A record of its own. Where it lies within another one, `whole`, `orNull` or `optional` says what stands for it. */
export function record<M extends Members>(members: M): RecordSchema<M> {
  const descriptions = Object.entries(members);
  let blank: object | undefined;
  return {
    members,
    parse(sent) {
      if (!isRecord(sent)) return INVALID;
      let whole = sent;
      for (const [name, description] of descriptions) {
        const value = description.parse(sentAs(sent, name, description));
        if (value === INVALID) return INVALID;
        if (value === sent[name]) continue;
        // most records come whole, and lists are long; to give others their members one by one would take long, too
        if (whole === sent) {
          blank ??= defaultsOf(members);
          whole = { ...blank, ...sent };
        }
        if (value === undefined) delete whole[name];
        else whole[name] = value;
      }
      return whole as Infer<RecordSchema<M>>;
    },
  };
}

/** All that a record has in any case. */
function defaultsOf(members: Members): object {
  const standIns = Object.entries(members).map(([name, description]) => [
    name,
    parse(description, undefined),
  ]);
  return Object.fromEntries(standIns.filter(([, value]) => value !== undefined));
}

/** Under its own name or, where nothing stands there, under another one. */
function sentAs(sent: Record<string, unknown>, name: string, { otherNames }: Schema<unknown>): unknown {
  const isSaid = (candidate: string) => !isAbsent(sent[candidate]) && sent[candidate] !== '';
  return sent[(otherNames && [name, ...otherNames].find(isSaid)) ?? name];
}

const isAbsent = (sent: unknown) => sent === undefined || sent === null;

/** For members that some servers call otherwise: `codigo: withAliases(text(), 'codigo_externo')`. */
export function withAliases<D extends Schema<unknown>>(description: D, ...otherNames: string[]): D {
  return { ...description, otherNames };
}

/** What stands for a value that is missing or makes no sense. */
export function withDefault<Value, Absent>(
  description: Schema<Value>,
  absent: Absent,
): Schema<Value | Absent> {
  return {
    ...description,
    parse(sent) {
      const value = description.parse(sent);
      return value === INVALID ? absent : value;
    },
  };
}

/** Also for lists and dictionaries, where none is not the same as an empty one. */
export const orNull = <Value>(description: Schema<Value>): Schema<Value | null> =>
  withDefaultIfAbsent(description, null);

/** The member stays away where it was left out or makes no sense. */
export const optional = <Value>(description: Schema<Value>): Schema<Value | undefined> =>
  withDefaultIfAbsent(description, undefined);

function withDefaultIfAbsent<Value, Absent>(description: Schema<Value>, absent: Absent) {
  const either = withDefault(description, absent);
  return { ...either, parse: (sent: unknown) => (isAbsent(sent) ? absent : either.parse(sent)) };
}

/** Where no record stands for an empty one: each of its members says what it is then. */
export function orDefaults<D extends Schema<object>>(description: D): D {
  return { ...description, parse: (sent: unknown) => description.parse(isRecord(sent) ? sent : {}) };
}

/** Records of several kinds: the first description that makes sense of what was sent. */
export function union<const Ds extends readonly Schema<unknown>[]>(
  ...schemas: Ds
): Schema<Infer<Ds[number]>> {
  return schemaOf((sent) => {
    for (const { parse } of schemas) {
      const value = parse(sent);
      if (value !== INVALID) return value as Infer<Ds[number]>;
    }
    return INVALID;
  });
}

/** For what follows from several members, or what the server says in another way than the program thinks. */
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

/** What must stay as it was sent, as a digest was made of it. It is read when it is taken out for use. */
export const unchecked: Schema<unknown> = { parse: (sent) => sent };

function schemaOf<Value>(parse: Schema<Value>['parse']): Schema<Value> {
  return { parse };
}
