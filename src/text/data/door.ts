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
const NONSENSE = Symbol('nonsense');

export interface Description<Value> {
  read(sent: unknown): Value | typeof NONSENSE;
  /** What a record, each item of a list, or each entry of a dictionary holds. */
  members?: Members;
  item?: Description<unknown>;
  /** Under which other names the value may come, in the record that it belongs to. */
  otherNames?: readonly string[];
}

type Members = Record<string, Description<unknown>>;

/** The type of what a description reads. */
export type Read<D> = D extends Description<infer Value> ? Value : never;

type OptionalNames<M extends Members> = {
  [Name in keyof M]: undefined extends Read<M[Name]> ? Name : never;
}[keyof M];
type Whole<M extends Members> = { [Name in Exclude<keyof M, OptionalNames<M>>]: Read<M[Name]> } & {
  [Name in OptionalNames<M>]?: Read<M[Name]>;
};
/** Written out, so that people and messages of the compiler see the members and not how they were put together. */
type Plain<Type> = { [Name in keyof Type]: Type[Name] } & {};

export interface RecordDescription<M extends Members> extends Description<Plain<Whole<M>>> {
  /** For records that hold the same and more: `record({ ...target.members, distancia: number() })`. */
  members: M;
}

/** What was sent as this description has it, or nothing when it makes no sense at all. */
export function read<Value>(description: Description<Value>, sent: unknown): Value | undefined {
  const value = description.read(sent);
  return value === NONSENSE ? undefined : value;
}

const anyText = described((sent) => {
  if (typeof sent === 'number') return String(sent);
  return typeof sent === 'string' ? sent : NONSENSE;
});

/**
 * A record without something that must be there makes no sense itself: a list leaves it out, and shows the others. So
 * only what nobody can do without is asked for in this way.
 */
export const needed = {
  text: described((sent) => {
    const value = anyText.read(sent);
    return value === NONSENSE || value.trim() === '' ? NONSENSE : value;
  }),
  /** Also one that comes as text. */
  number: described((sent) => {
    const value = typeof sent === 'string' && sent.trim() ? Number(sent) : sent;
    return typeof value === 'number' && Number.isFinite(value) ? value : NONSENSE;
  }),
  flag: described((sent) => {
    if (typeof sent === 'boolean') return sent;
    return sent === 'true' || sent === 'false' ? sent === 'true' : NONSENSE;
  }),
  list: <Item>(item: Description<Item>): Description<Item[]> => ({
    ...list(item),
    read: (sent) => (Array.isArray(sent) ? list(item).read(sent) : NONSENSE),
  }),
  /** One of these words, in capitals or not. */
  choice: <const Word extends string>(words: readonly Word[]) =>
    described(
      (sent) => words.find((word) => word === sent || word === String(sent).trim().toUpperCase()) ?? NONSENSE,
    ),
  /**
   * For records that go back to the server with the next save: a word that only a newer server knows stays as it is.
   * Whoever shows it, or goes by it, reads it as a `choice`.
   */
  openChoice: (words: readonly string[]): Description<string> => firstOf(needed.choice(words), needed.text),
};

export const id = needed.text;

// what stands for such a value where it is missing: an empty text, 0 and false, unless it is said

export function text(absent?: string): Description<string>;
export function text(absent: null): Description<string | null>;
export function text(absent: string | null = '') {
  return or(anyText, absent);
}

export function number(absent?: number): Description<number>;
export function number(absent: null): Description<number | null>;
export function number(absent: number | null = 0) {
  return or(needed.number, absent);
}

export function flag(absent?: boolean): Description<boolean>;
export function flag(absent: null): Description<boolean | null>;
export function flag(absent: boolean | null = false) {
  return or(needed.flag, absent);
}

export const choice = <const Word extends string, const Absent extends Word | null>(
  words: readonly Word[],
  absent: Absent,
): Description<Word | Absent> => or(needed.choice(words), absent);

export const openChoice = <const Absent extends string | null>(
  words: readonly string[],
  absent: Absent,
): Description<string | Absent> => or(needed.openChoice(words), absent);

/** No list is an empty one. Items that make no sense are left out. */
export function list<Item>(item: Description<Item>): Description<Item[]> {
  return {
    item,
    read(sent) {
      if (!Array.isArray(sent)) return [];
      const items = sent.map(item.read);
      if (items.every((value, index) => value === sent[index])) return sent;
      return items.filter((value) => value !== NONSENSE);
    },
  };
}

/** Values by their names, such as a Portal's words. Those that make no sense are left out. */
export function dictionary<Value>(item: Description<Value>): Description<Record<string, Value>> {
  return {
    item,
    read(sent) {
      if (!isRecord(sent)) return {};
      const entries = Object.entries(sent).map(([name, value]) => [name, item.read(value)] as const);
      const isSound = entries.every(([name, value]) => value === sent[name]);
      const sound = isSound ? sent : Object.fromEntries(entries.filter(([, value]) => value !== NONSENSE));
      return sound as Record<string, Value>;
    },
  };
}

/** A record of its own. Where it lies within another one, `whole`, `orNull` or `optional` says what stands for it. */
export function record<M extends Members>(members: M): RecordDescription<M> {
  const descriptions = Object.entries(members);
  let blank: object | undefined;
  return {
    members,
    read(sent) {
      if (!isRecord(sent)) return NONSENSE;
      let whole = sent;
      for (const [name, description] of descriptions) {
        const value = description.read(sentAs(sent, name, description));
        if (value === NONSENSE) return NONSENSE;
        if (value === sent[name]) continue;
        // most records come whole, and lists are long; to give others their members one by one would take long, too
        if (whole === sent) {
          blank ??= standInsOf(members);
          whole = { ...blank, ...sent };
        }
        if (value === undefined) delete whole[name];
        else whole[name] = value;
      }
      return whole as Read<RecordDescription<M>>;
    },
  };
}

/** All that a record has in any case. */
function standInsOf(members: Members): object {
  const standIns = Object.entries(members).map(([name, description]) => [name, read(description, undefined)]);
  return Object.fromEntries(standIns.filter(([, value]) => value !== undefined));
}

/** Under its own name or, where nothing stands there, under another one. */
function sentAs(sent: Record<string, unknown>, name: string, { otherNames }: Description<unknown>): unknown {
  const isSaid = (candidate: string) => !isAbsent(sent[candidate]) && sent[candidate] !== '';
  return sent[(otherNames && [name, ...otherNames].find(isSaid)) ?? name];
}

const isAbsent = (sent: unknown) => sent === undefined || sent === null;

/** For members that some servers call otherwise: `codigo: alsoCalled(text(), 'codigo_externo')`. */
export function alsoCalled<D extends Description<unknown>>(description: D, ...otherNames: string[]): D {
  return { ...description, otherNames };
}

/** What stands for a value that is missing or makes no sense. */
export function or<Value, Absent>(
  description: Description<Value>,
  absent: Absent,
): Description<Value | Absent> {
  return {
    ...description,
    read(sent) {
      const value = description.read(sent);
      return value === NONSENSE ? absent : value;
    },
  };
}

/** Also for lists and dictionaries, where none is not the same as an empty one. */
export const orNull = <Value>(description: Description<Value>): Description<Value | null> =>
  unlessAbsent(description, null);

/** The member stays away where it was left out or makes no sense. */
export const optional = <Value>(description: Description<Value>): Description<Value | undefined> =>
  unlessAbsent(description, undefined);

function unlessAbsent<Value, Absent>(description: Description<Value>, absent: Absent) {
  const either = or(description, absent);
  return { ...either, read: (sent: unknown) => (isAbsent(sent) ? absent : either.read(sent)) };
}

/** Where no record stands for an empty one: each of its members says what it is then. */
export function whole<D extends Description<object>>(description: D): D {
  return { ...description, read: (sent: unknown) => description.read(isRecord(sent) ? sent : {}) };
}

/** Records of several kinds: the first description that makes sense of what was sent. */
export function firstOf<const Ds extends readonly Description<unknown>[]>(
  ...descriptions: Ds
): Description<Read<Ds[number]>> {
  return described((sent) => {
    for (const { read } of descriptions) {
      const value = read(sent);
      if (value !== NONSENSE) return value as Read<Ds[number]>;
    }
    return NONSENSE;
  });
}

/** For what follows from several members, or what the server says in another way than the program thinks. */
export function derived<Value, Next>(
  description: Description<Value>,
  change: (value: Value) => Next,
): Description<Next> {
  return {
    ...description,
    read(sent) {
      const value = description.read(sent);
      return value === NONSENSE ? NONSENSE : change(value);
    },
  };
}

/** What must stay as it was sent, as a digest was made of it. It is read when it is taken out for use. */
export const asSent: Description<unknown> = { read: (sent) => sent };

function described<Value>(read: Description<Value>['read']): Description<Value> {
  return { read };
}
