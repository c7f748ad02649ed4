/** Schemas for a Portal's own words, columns and images. */
import {
  flag,
  type Infer,
  list,
  orDefaults,
  orNull,
  record,
  required,
  text,
  transform,
  withAliases,
  withDefault,
} from '../../text/data/schema';

/** Address and last change of each image; null if the Portal has none. */
export const portalBranding = record({
  logo_url: text(null),
  logo_updated_at: text(null),
  icon_url: text(null),
  icon_updated_at: text(null),
});
export type PortalBranding = Infer<typeof portalBranding>;

/** Details of a target that a Portal can hide. */
export const TARGET_DETAIL_FIELD_KEYS = [
  'responsavel_principal',
  'responsavel_apoio',
  'cpf_cnpj',
  'contato',
  'telefone',
  'raio_tolerancia',
  'endereco',
  'cidade_uf',
  'geolocalizacao',
  'observacoes',
  'classificacoes',
] as const;

export const TARGET_LIST_COLUMN_KEYS = [
  'codigo_externo',
  'nome',
  'classificacoes',
  'responsaveis',
  'cidade_estado',
  'ativo',
  'cpf_cnpj',
  'contato_nome',
  'contato_telefone',
  'endereco',
  'numero',
  'bairro',
  'cidade',
  'estado',
  'cep',
  'latitude',
  'longitude',
  'raio_tolerancia_metros',
  'descricao',
] as const;

export type TargetListColumnKey = (typeof TARGET_LIST_COLUMN_KEYS)[number];

/** Columns of the target list until a Portal or a user chooses others. */
export const DEFAULT_TARGET_LIST_COLUMNS: TargetListColumnKey[] = [
  'codigo_externo',
  'nome',
  'classificacoes',
  'responsaveis',
  'cidade_estado',
  'ativo',
];

/** Replaces an empty word by the product's own, as everything on a screen needs a name. */
const wordSchema = (defaultText: string) => withDefault(required.text, defaultText);
const singularAndPluralSchema = (singular: string, plural: string) =>
  orDefaults(record({ singular: wordSchema(singular), plural: withAliases(wordSchema(plural), 'label') }));
const labelSchema = (defaultText: string) => orDefaults(record({ label: wordSchema(defaultText) }));

/** Code and name identify a target, so they always come first. */
export const LEADING_TARGET_COLUMNS = ['codigo_externo', 'nome'];
const FORMER_RESPONSIBLE_COLUMNS = ['responsavel_nome', 'responsavel_apoio_nome'];

function resolveTargetListColumns(chosen: string[]): string[] {
  if (chosen.length === 0) return DEFAULT_TARGET_LIST_COLUMNS;
  const known: readonly string[] = TARGET_LIST_COLUMN_KEYS;
  const named = chosen.map((key) => (FORMER_RESPONSIBLE_COLUMNS.includes(key) ? 'responsaveis' : key));
  return [...new Set([...LEADING_TARGET_COLUMNS, ...named])].filter((key) => known.includes(key));
}

/** The Portal's words; where it has none, the product's. */
export const portalVocabulary = transform(
  record({
    alvo: singularAndPluralSchema('Alvo', 'Alvos'),
    classificacaoAlvo: singularAndPluralSchema('Classificação', 'Classificações'),
    responsavelPrincipal: labelSchema('Responsável principal'),
    responsavelApoio: labelSchema('Responsável de apoio'),
    responsaveis: singularAndPluralSchema('Responsável', 'Responsáveis'),
    execucao: singularAndPluralSchema('Execução', 'Execuções'),
    formulario: singularAndPluralSchema('Formulário', 'Formulários'),
    revisao: singularAndPluralSchema('Revisão', 'Revisões'),
    rotina: labelSchema('Meu Trabalho'),
    /** Name of the routine in older records. It overrides `rotina`. */
    atividades: orNull(record({ label: required.text })),
    detalheAlvo: orDefaults(
      record({
        campos: orDefaults(
          record(Object.fromEntries(TARGET_DETAIL_FIELD_KEYS.map((field) => [field, flag(true)]))),
        ),
        responsaveisVisivel: flag(true),
        ocultarSemValor: flag(),
      }),
    ),
    listaAlvo: orDefaults(record({ colunas: transform(list(required.text), resolveTargetListColumns) })),
  }),
  ({ atividades, ...own }) => ({ ...own, rotina: atividades ?? own.rotina }),
);
export type PortalVocabulary = Infer<typeof portalVocabulary>;
