/** Converts targets to the format in which the phone stores them, and drops all other members. */
import { RESPONSIBLE_ROLES } from '../../client/records/target';
import { throwCoded } from '../../text/data/codedErrors';
import { isRecord } from '../../text/data/records';
import {
  choice,
  flag,
  type Infer,
  list,
  number,
  parse,
  record,
  required,
  type Schema,
  text,
  transform,
  withAliases,
  withDefault,
} from '../../text/data/schema';

/**
 * Filters after the record is read, so a value sent under an alias already stands under its own
 * name when the alias is dropped. A description without `members` would drop everything.
 */
const dropUnknownMembers = <Value extends object>(description: Schema<Value>) =>
  transform(description, (value) => {
    const { members = {} } = description;
    return Object.fromEntries(Object.entries(value).filter(([name]) => name in members)) as Value;
  });

const nonEmptyText = transform(required.text, (sent) => sent.trim());
/**
 * A blank text counts as missing: a `cidade` of ' ' is stored as null.
 */
const textOrNull = withDefault(nonEmptyText, null);
const textOrEmpty = withDefault(nonEmptyText, '');

/**
 * Both limits are allowed. A number outside them becomes null instead of the nearest limit, so a
 * longitude of 181 is stored as unknown, not as 180.
 */
const numberBetweenOrNull = (min: number, max: number) =>
  transform(number(null), (value) => (value !== null && value >= min && value <= max ? value : null));

/** Removes items whose key has occurred before. */
const uniqueBy = <Item>(items: Item[], keyOf: (item: Item) => string) =>
  items.filter((item, index) => items.findIndex((other) => keyOf(other) === keyOf(item)) === index);

const responsible = dropUnknownMembers(
  record({
    usuario_id: withAliases(nonEmptyText, 'id'),
    papel: choice(RESPONSIBLE_ROLES, 'CORRESPONSAVEL'),
    nome: textOrEmpty,
    codigo_identificacao: withAliases(textOrNull, 'codigo'),
    vigente_ate: textOrNull,
  }),
);

/**
 * The three ids stand in for each other: an item with only `tipo_local_id: 'a'` gets 'a' as `id`
 * too. An item without a name is left out of the list, and the target is kept.
 */
const classification = dropUnknownMembers(
  record({
    id: withAliases(nonEmptyText, 'classificacao_alvo_id', 'tipo_local_id'),
    classificacao_alvo_id: withAliases(nonEmptyText, 'id', 'tipo_local_id'),
    tipo_local_id: withAliases(nonEmptyText, 'id', 'classificacao_alvo_id'),
    nome: nonEmptyText,
    cor: textOrEmpty,
  }),
);

/**
 * The outer step runs last, as it needs the cleaned classifications: their ids come first, then
 * the ids sent separately, without repeats. With the classification 'a' and the ids ['c', 'a'],
 * the result is ['a', 'c']. Converting that again gives the same order, which matters because
 * stored targets are converted again whenever they are read.
 */
const offlineTarget = transform(
  dropUnknownMembers(
    record({
      id: required.text,
      nome: transform(text(), (sent) => sent.trim()),
      codigo_externo: textOrEmpty,
      ativo: flag(true),
      cidade: textOrNull,
      estado: textOrNull,
      endereco: textOrNull,
      numero: textOrNull,
      complemento: textOrNull,
      bairro: textOrNull,
      cep: textOrNull,
      descricao: textOrNull,
      cpf_cnpj: textOrNull,
      contato_nome: textOrNull,
      contato_telefone: textOrNull,
      latitude: numberBetweenOrNull(-90, 90),
      longitude: numberBetweenOrNull(-180, 180),
      raio_tolerancia_metros: numberBetweenOrNull(0, 1_000_000),
      equipe_id: textOrNull,
      equipe_nome: textOrNull,
      responsavel_usuario_id: textOrNull,
      responsavel_nome: textOrNull,
      responsavel_codigo_identificacao: textOrNull,
      responsavel_apoio_usuario_id: textOrNull,
      responsavel_apoio_nome: textOrNull,
      responsavel_apoio_codigo_identificacao: textOrNull,
      responsaveis: transform(list(responsible), (links) =>
        uniqueBy(
          // people with an end date are no longer responsible for the target
          links.filter(({ vigente_ate }) => vigente_ate === null),
          ({ papel, usuario_id }) => `${papel} ${usuario_id}`,
        ),
      ),
      classificacoes: transform(list(classification), (items) => uniqueBy(items, ({ id }) => id)),
      classificacao_ids: list(nonEmptyText),
      created_at: textOrEmpty,
      updated_at: textOrEmpty,
    }),
  ),
  ({ classificacao_ids, ...target }) => ({
    ...target,
    classificacao_ids: [...new Set([...target.classificacoes.map(({ id }) => id), ...classificacao_ids])],
  }),
);
/**
 * Follows the description above. When its members change, raise `TARGETS_SCHEMA` too, or phones
 * don't notice that their stored copy is outdated.
 */
export type OfflineTarget = Infer<typeof offlineTarget>;

/** Converts a target for the phone, unless it is already converted. */
export function parseOfflineTarget(sent: unknown): OfflineTarget {
  // Checked on the record as it was sent, so a target whose name is missing or isn't text is
  // refused. One refused target makes the whole download, or the whole read of the stored copy,
  // fail.
  const isNamed = isRecord(sent) && typeof sent.nome === 'string';
  return (isNamed && parse(offlineTarget, sent)) || throwCoded('TARGETS_INVALID_RECORD');
}
