/** Converts the Portal's vocabulary to the values of its form, and these to the body of a request. */
import { type PortalVocabulary, TARGET_DETAIL_FIELD_KEYS } from '../../../client/records/portal';
import { isFormDirty } from '../../core/saving/edits/edits';
import { DEFAULT_VOCABULARY } from '../../core/vocabulary/vocabulary';

interface WordField {
  entity: keyof PortalVocabulary;
  member: 'singular' | 'plural' | 'label';
  label: string;
}

const singular = (entity: WordField['entity'], label: string): WordField => ({
  entity,
  member: 'singular',
  label,
});
const plural = (entity: WordField['entity'], label: string): WordField => ({
  entity,
  member: 'plural',
  label,
});

/** The words that a Portal can replace. */
export const WORD_FIELDS = {
  alvoSingular: singular('alvo', 'Alvo — singular'),
  alvoPlural: plural('alvo', 'Alvos — plural'),
  classificacaoSingular: singular('classificacaoAlvo', 'Classificação — singular'),
  classificacaoPlural: plural('classificacaoAlvo', 'Classificações — plural'),
  responsaveisSingular: singular('responsaveis', 'Responsável — singular'),
  responsaveisPlural: plural('responsaveis', 'Responsáveis — plural'),
  execucaoSingular: singular('execucao', 'Execução — singular'),
  execucaoPlural: plural('execucao', 'Execuções — plural'),
  formularioSingular: singular('formulario', 'Formulário — singular'),
  formularioPlural: plural('formulario', 'Formulários — plural'),
  revisaoSingular: singular('revisao', 'Revisão — singular'),
  revisaoPlural: plural('revisao', 'Revisões — plural'),
  rotina: { entity: 'rotina', member: 'label', label: 'Área operacional' },
} satisfies Record<string, WordField>;

export type WordName = keyof typeof WORD_FIELDS;
export type DetailField = (typeof TARGET_DETAIL_FIELD_KEYS)[number];

/** Flat, so that simultaneous edits of different fields can be merged. */
export type VocabularyForm = Record<WordName, string> &
  Record<DetailField | 'ocultarSemValor' | 'responsaveisVisivel', boolean> & { colunas: string[] };

export interface VocabularyTabProps {
  form: VocabularyForm;
  change: (changed: Partial<VocabularyForm>) => void;
}

const WORD_NAMES = Object.keys(WORD_FIELDS) as WordName[];

export function toVocabularyForm(vocabulary: PortalVocabulary): VocabularyForm {
  const readWord = (name: WordName) => {
    const { entity, member }: WordField = WORD_FIELDS[name];
    return (vocabulary[entity] as Partial<Record<string, string>>)[member] ?? '';
  };
  const { campos, ocultarSemValor, responsaveisVisivel } = vocabulary.detalheAlvo;
  return {
    ...Object.fromEntries(WORD_NAMES.map((name) => [name, readWord(name)])),
    ...Object.fromEntries(TARGET_DETAIL_FIELD_KEYS.map((key) => [key, campos[key] !== false])),
    ocultarSemValor,
    responsaveisVisivel,
    colunas: vocabulary.listaAlvo.colunas,
  } as VocabularyForm;
}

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
    if (word !== DEFAULT_FORM[name]) words[entity] = { ...words[entity], [member]: word };
  }
  const { ocultarSemValor, responsaveisVisivel, colunas } = form;
  const campos = Object.fromEntries(TARGET_DETAIL_FIELD_KEYS.map((key) => [key, form[key]]));
  return { ...words, detalheAlvo: { campos, ocultarSemValor, responsaveisVisivel }, listaAlvo: { colunas } };
}

export const isVocabularyCustomised = (form: VocabularyForm) =>
  isFormDirty(buildVocabularyRequestBody(form), buildVocabularyRequestBody(DEFAULT_FORM));
