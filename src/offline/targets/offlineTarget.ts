/** Converts targets to the form in which the phone stores them, and drops all other members. */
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

const only = <Value extends object>(description: Schema<Value>) =>
  transform(description, (value) => {
    const { members = {} } = description;
    return Object.fromEntries(Object.entries(value).filter(([name]) => name in members)) as Value;
  });

const filled = transform(required.text, (sent) => sent.trim());
const filledOrNull = withDefault(filled, null);
const filledOrEmpty = withDefault(filled, '');

const within = (min: number, max: number) =>
  transform(number(null), (value) => (value !== null && value >= min && value <= max ? value : null));

/** Keeps the first item of each key. */
const unique = <Item>(items: Item[], keyOf: (item: Item) => string) =>
  items.filter((item, place) => items.findIndex((other) => keyOf(other) === keyOf(item)) === place);

const responsible = only(
  record({
    usuario_id: withAliases(filled, 'id'),
    papel: choice(RESPONSIBLE_ROLES, 'CORRESPONSAVEL'),
    nome: filledOrEmpty,
    codigo_identificacao: withAliases(filledOrNull, 'codigo'),
    vigente_ate: filledOrNull,
  }),
);

const classification = only(
  record({
    id: withAliases(filled, 'classificacao_alvo_id', 'tipo_local_id'),
    classificacao_alvo_id: withAliases(filled, 'id', 'tipo_local_id'),
    tipo_local_id: withAliases(filled, 'id', 'classificacao_alvo_id'),
    nome: filled,
    cor: filledOrEmpty,
  }),
);

const offlineTarget = transform(
  only(
    record({
      id: required.text,
      nome: transform(text(), (sent) => sent.trim()),
      codigo_externo: filledOrEmpty,
      ativo: flag(true),
      cidade: filledOrNull,
      estado: filledOrNull,
      endereco: filledOrNull,
      numero: filledOrNull,
      complemento: filledOrNull,
      bairro: filledOrNull,
      cep: filledOrNull,
      descricao: filledOrNull,
      cpf_cnpj: filledOrNull,
      contato_nome: filledOrNull,
      contato_telefone: filledOrNull,
      latitude: within(-90, 90),
      longitude: within(-180, 180),
      raio_tolerancia_metros: within(0, 1_000_000),
      equipe_id: filledOrNull,
      equipe_nome: filledOrNull,
      responsavel_usuario_id: filledOrNull,
      responsavel_nome: filledOrNull,
      responsavel_codigo_identificacao: filledOrNull,
      responsavel_apoio_usuario_id: filledOrNull,
      responsavel_apoio_nome: filledOrNull,
      responsavel_apoio_codigo_identificacao: filledOrNull,
      responsaveis: transform(list(responsible), (links) =>
        unique(
          // those with an end date are former ones
          links.filter(({ vigente_ate }) => vigente_ate === null),
          ({ papel, usuario_id }) => `${papel} ${usuario_id}`,
        ),
      ),
      classificacoes: transform(list(classification), (items) => unique(items, ({ id }) => id)),
      classificacao_ids: list(filled),
      created_at: filledOrEmpty,
      updated_at: filledOrEmpty,
    }),
  ),
  ({ classificacao_ids, ...target }) => ({
    ...target,
    classificacao_ids: [...new Set([...target.classificacoes.map(({ id }) => id), ...classificacao_ids])],
  }),
);
export type OfflineTarget = Infer<typeof offlineTarget>;

/** Also accepts stored targets, and returns them unchanged. */
export function readOfflineTarget(sent: unknown): OfflineTarget {
  const isNamed = isRecord(sent) && typeof sent.nome === 'string';
  return (isNamed && parse(offlineTarget, sent)) || throwCoded('TARGETS_INVALID_RECORD');
}
