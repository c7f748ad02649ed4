/** Converts the Portal's vocabulary to the values of its form, and these to the body of a request. */
import { type PortalVocabulary, TARGET_DETAIL_FIELD_KEYS } from '../../../client/records/portal';
import { isFormDirty } from '../../core/saving/edits/edits';
import { DEFAULT_VOCABULARY } from '../../core/vocabulary/vocabulary';

/**
 * Tells where the word of one form field is stored: `alvoPlural`, for example, is read from and
 * written to `vocabulary.alvo.plural`. The `label` is not used by the conversions below.
 */
interface WordField {
  entity: keyof PortalVocabulary;
  member: 'singular' | 'plural' | 'label';
  label: string;
}

const singularWordField = (entity: WordField['entity'], label: string): WordField => ({
  entity,
  member: 'singular',
  label,
});
const pluralWordField = (entity: WordField['entity'], label: string): WordField => ({
  entity,
  member: 'plural',
  label,
});

/** The words that a Portal can replace. */
export const WORD_FIELDS = {
  alvoSingular: singularWordField('alvo', 'Alvo — singular'),
  alvoPlural: pluralWordField('alvo', 'Alvos — plural'),
  classificacaoSingular: singularWordField('classificacaoAlvo', 'Classificação — singular'),
  classificacaoPlural: pluralWordField('classificacaoAlvo', 'Classificações — plural'),
  responsaveisSingular: singularWordField('responsaveis', 'Responsável — singular'),
  responsaveisPlural: pluralWordField('responsaveis', 'Responsáveis — plural'),
  execucaoSingular: singularWordField('execucao', 'Execução — singular'),
  execucaoPlural: pluralWordField('execucao', 'Execuções — plural'),
  formularioSingular: singularWordField('formulario', 'Formulário — singular'),
  formularioPlural: pluralWordField('formulario', 'Formulários — plural'),
  revisaoSingular: singularWordField('revisao', 'Revisão — singular'),
  revisaoPlural: pluralWordField('revisao', 'Revisões — plural'),
  rotina: { entity: 'rotina', member: 'label', label: 'Área operacional' },
} satisfies Record<string, WordField>;

/**
 * Derived from the keys above, so an entry added to `WORD_FIELDS` also becomes a form field and
 * takes part in both conversions.
 */
export type WordName = keyof typeof WORD_FIELDS;
export type DetailField = (typeof TARGET_DETAIL_FIELD_KEYS)[number];

/** Flat, so that simultaneous edits of different fields can be merged. */
export type VocabularyForm = Record<WordName, string> &
  Record<DetailField | 'ocultarSemValor' | 'responsaveisVisivel', boolean> & { colunas: string[] };

export interface VocabularyTabProps {
  form: VocabularyForm;
  change: (changed: Partial<VocabularyForm>) => void;
}

/**
 * `Object.keys` is typed as `string[]`; the cast holds because the object literal has no other
 * keys.
 */
const WORD_NAMES = Object.keys(WORD_FIELDS) as WordName[];

/**
 * A missing member becomes an empty string, but the entity itself must be present, as its member
 * is read without a check. A request body leaves out entities with default words, so it has to
 * pass through the schema before it comes here.
 */
export function toVocabularyForm(vocabulary: PortalVocabulary): VocabularyForm {
  const readWord = (name: WordName) => {
    const { entity, member }: WordField = WORD_FIELDS[name];
    return (vocabulary[entity] as Partial<Record<string, string>>)[member] ?? '';
  };
  const { campos, ocultarSemValor, responsaveisVisivel } = vocabulary.detalheAlvo;
  // A detail field is true unless it is stored as `false`, so a key that `campos` lacks reads as
  // shown. `colunas` is the same array as in the vocabulary, not a copy: replace it in a changed
  // form instead of altering it in place.
  return {
    ...Object.fromEntries(WORD_NAMES.map((name) => [name, readWord(name)])),
    ...Object.fromEntries(TARGET_DETAIL_FIELD_KEYS.map((key) => [key, campos[key] !== false])),
    ocultarSemValor,
    responsaveisVisivel,
    colunas: vocabulary.listaAlvo.colunas,
  } as VocabularyForm;
}

/**
 * Has to stand below `WORD_NAMES`, which the conversion reads as soon as this module loads.
 */
export const DEFAULT_FORM = toVocabularyForm(DEFAULT_VOCABULARY);

/** Returns the default for an empty field. */
export const wordOrDefault = (form: VocabularyForm, name: WordName) =>
  form[name].trim() || DEFAULT_FORM[name];

/**
 * Contains only words that differ from the default, so that a new default also applies to this Portal. All other
 * settings are always included.
 */
export function buildVocabularyRequestBody(form: VocabularyForm) {
  const words: Partial<Record<string, Record<string, string>>> = {};
  for (const name of WORD_NAMES) {
    const { entity, member } = WORD_FIELDS[name];
    const word = wordOrDefault(form, name);
    // The spread keeps a member stored by an earlier round: 'Loja' and then 'Lojas' for `alvo`
    // give `{ singular: 'Loja', plural: 'Lojas' }`. If just the plural differs, the entity holds
    // just the plural.
    if (word !== DEFAULT_FORM[name]) words[entity] = { ...words[entity], [member]: word };
  }
  const { ocultarSemValor, responsaveisVisivel, colunas } = form;
  const campos = Object.fromEntries(TARGET_DETAIL_FIELD_KEYS.map((key) => [key, form[key]]));
  return { ...words, detalheAlvo: { campos, ocultarSemValor, responsaveisVisivel }, listaAlvo: { colunas } };
}

/**
 * Compares the request bodies, not the forms, so an emptied word or spaces around a default word
 * do not count as a change.
 */
export const isVocabularyCustomised = (form: VocabularyForm) =>
  isFormDirty(buildVocabularyRequestBody(form), buildVocabularyRequestBody(DEFAULT_FORM));
