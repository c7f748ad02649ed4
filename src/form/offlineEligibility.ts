/**
 * Decides which executions can be filled offline, and which protocol sends their answers: protocol 1 supports only
 * short texts, protocol 2 every question type.
 */
import { isRecord } from '../text/data/records';
import { FILE_CATEGORY_OPTIONS, MAX_FILE_SIZE_MB, MAX_FILES } from './fileChecks';
import { activeQuestionOptions, activeSectionsAndQuestions, isActiveItem } from './formItems';
import { acceptsPhotosOrFiles, questionTypeTraits } from './questionTypes';
import type { ExecutionRecord } from './records/executionRecords';
import {
  type FormQuestion,
  type FormSection,
  type GeolocationMode,
  parseFormSnapshot,
  type RawFormSnapshot,
} from './records/formRecords';
import { carriesNoActiveRule, isRuleSetSupportedOffline } from './rules/offlineSupport';
import { isNotaConfigSupportedOffline } from './scores/ratings';

/**
 * Protocol 2 is the wider one. The need for a connection is expressed by null beside this type,
 * not by a third value.
 */
export type OfflineProtocol = 1 | 2;

/**
 * Only the status is mandatory. The other execution fields may be absent, and each check decides
 * what their absence means: protocol 2 and the offline start refuse a missing snapshot.
 */
interface ExecutionToPrepare {
  execution: Pick<ExecutionRecord, 'status'> &
    Partial<Pick<ExecutionRecord, 'iniciado_em' | 'snapshot_criado_em' | 'formulario_snapshot'>>;
  sections: FormSection[];
}

/**
 * EXIGE_INICIO_E_FINALIZACAO is left out, because it needs a position at the start. A position at
 * the finish doesn't hinder an offline start.
 */
const MODES_WITHOUT_START_POSITION: readonly GeolocationMode[] = ['NAO_EXIGE', 'EXIGE_FINALIZACAO'];

/**
 * Both bounds are inclusive. Number.isInteger also turns away NaN, infinity and fractions such as
 * 1.5.
 */
const isIntegerBetween = (value: number, min: number, max = Number.POSITIVE_INFINITY) =>
  Number.isInteger(value) && value >= min && value <= max;

/** Whether the phone can enforce the question's limits on photos and files. */
export function isMediaConfigSupportedOffline(question: FormQuestion): boolean {
  const type = question.tipo_pergunta_codigo;
  const { minimo_fotos: minPhotos, maximo_fotos: maxPhotos } = question;
  // A maximum of 0 means unlimited. With a minimum of 3, the maxima 0 and 3 pass and 2 fails.
  const hasSoundPhotoLimits =
    isIntegerBetween(minPhotos, 0) && (maxPhotos === 0 || isIntegerBetween(maxPhotos, minPhotos));
  // Photo limits matter only if photos are asked for, so unsound ones on other questions are
  // ignored. A file question that also requires a photo must pass this check and the file checks
  // below.
  if ((type === 'FOTO' || question.exige_foto) && !hasSoundPhotoLimits) return false;
  if (type !== 'ARQUIVO') return true;

  const categories = question.tipos_permitidos;
  // Absent categories are accepted, but an empty list is not, and a single unknown key rejects the
  // question.
  const hasKnownCategories =
    categories === undefined ||
    (categories.length > 0 &&
      categories.every((key) => FILE_CATEGORY_OPTIONS.some((option) => option.key === key)));
  // Unlike the photo maximum, a file maximum of 0 is refused here.
  return (
    hasKnownCategories &&
    isIntegerBetween(question.maximo_arquivos, 1, MAX_FILES) &&
    isIntegerBetween(question.tamanho_maximo_mb, 1, MAX_FILE_SIZE_MB)
  );
}

/**
 * Also true for an empty list, so callers check separately that there are questions.
 */
const hasOnlyActiveItems = (sections: readonly FormSection[]) =>
  sections.every((section) => isActiveItem(section) && section.questions.every(isActiveItem));

/**
 * Protocol 1 and the offline start share this test. Anything beyond the text itself, such as a
 * score, a photo, an observation or an active rule, disqualifies the question.
 */
function isPlainShortTextQuestion(question: FormQuestion): boolean {
  return (
    question.tipo_pergunta_codigo === 'TEXTO_CURTO' &&
    !question.pontua &&
    !question.exige_foto &&
    !question.permite_observacao &&
    carriesNoActiveRule(question)
  );
}

/**
 * Whether every part of the form snapshot is well-formed. Parsing skips malformed parts, so the phone couldn't enforce
 * what they require.
 */
function isFormSnapshotWellFormed({ secoes }: RawFormSnapshot): boolean {
  // An absent or null list counts as sound; any other value must be an array that contains only
  // records. An object such as {} in place of a list therefore fails.
  const isListOf = (list: unknown, isSound: (item: Record<string, unknown>) => boolean = () => true) =>
    list == null || (Array.isArray(list) && list.every((item: unknown) => isRecord(item) && isSound(item)));
  // Lists can arrive under either of two keys, and all four are checked, so damage under one key
  // isn't hidden by a sound list under the other.
  const isWellFormedQuestion = ({ options, opcoes, rules, regras }: Record<string, unknown>) =>
    [options, opcoes, rules, regras].every((list) => isListOf(list));
  return isListOf(secoes, ({ questions, perguntas }) =>
    [questions, perguntas].every((list) => isListOf(list, isWellFormedQuestion)),
  );
}

/**
 * Tests the given sections as well as those parsed from the snapshot, so an inactive item in
 * either one is enough to refuse.
 */
const hasOnlyValidActiveItems = (sections: readonly FormSection[], form: RawFormSnapshot) =>
  isFormSnapshotWellFormed(form) && [sections, parseFormSnapshot(form).secoes].every(hasOnlyActiveItems);

/**
 * Stricter than protocol 2: one inactive section or question rules out the whole form instead of
 * being left aside. A missing snapshot is replaced by an empty one, which passes as well-formed
 * because its secoes are absent.
 */
function isOfflineProtocol1Eligible({ execution, sections }: ExecutionToPrepare): boolean {
  const questions = sections.flatMap((section) => section.questions);
  return (
    execution.status === 'EM_ANDAMENTO' &&
    questions.length > 0 &&
    questions.every(isPlainShortTextQuestion) &&
    hasOnlyValidActiveItems(sections, execution.formulario_snapshot ?? {})
  );
}

/** Without `allowMedia`, a form that asks for photos, files or signatures isn't eligible. */
export function isOfflineProtocol2Eligible(
  { execution, sections }: ExecutionToPrepare,
  { allowMedia = true } = {},
): boolean {
  const form = execution.formulario_snapshot;
  // The raw form is checked before anything is derived from it, as parsing would hide the
  // malformed parts.
  if (execution.status !== 'EM_ANDAMENTO' || !form || !isFormSnapshotWellFormed(form)) return false;
  const activeSections = activeSectionsAndQuestions(sections);
  const questions = activeSections.flatMap((section) => section.questions);
  // The length check is needed because every() is true for an empty list. The rule check receives
  // the unfiltered sections, so that a rule about an inactive question can be told from one about
  // an unknown question.
  return (
    questions.length > 0 &&
    questions.every((question) => isQuestionSupportedOffline(question, allowMedia)) &&
    isRuleSetSupportedOffline(parseFormSnapshot(form), sections)
  );
}

function isQuestionSupportedOffline(question: FormQuestion, allowMedia: boolean): boolean {
  const { kind, valueField } = questionTypeTraits(question.tipo_pergunta_codigo);
  const needsOptions = valueField === 'opcao_id' || valueField === 'opcao_ids';
  // The limits of photos, files and ratings are checked only for questions that have them. A
  // choice needs at least one active option, or it couldn't be answered.
  return (
    kind !== null &&
    (!acceptsPhotosOrFiles(question) || (allowMedia && isMediaConfigSupportedOffline(question))) &&
    (kind !== 'rating' || isNotaConfigSupportedOffline(question)) &&
    (!needsOptions || activeQuestionOptions(question).length > 0)
  );
}

/** Returns the protocol for answers that are given offline; null if the execution needs a connection. */
export function offlineProtocolFor(structure: ExecutionToPrepare): OfflineProtocol | null {
  // Protocol 1 goes first, so a form of plain short texts gets 1 without protocol 2 being tried.
  // The two checks on this line exclude each other: one needs EM_ANDAMENTO, the other PENDENTE.
  if (isOfflineProtocol1Eligible(structure) || isOfflineStartEligible(structure)) return 1;
  return isOfflineProtocol2Eligible(structure) ? 2 : null;
}

/**
 * Whether the first offline answer may start the execution: its form has a single short text and requires no position
 * at the start.
 */
export function isOfflineStartEligible({ execution, sections }: ExecutionToPrepare): boolean {
  const { status, iniciado_em, snapshot_criado_em, formulario_snapshot: form } = execution;
  // An execution that already has a start time is refused even if its status is still PENDENTE,
  // and so is one without a frozen form.
  if (status !== 'PENDENTE' || iniciado_em || !snapshot_criado_em || !form) return false;
  const questions = sections.flatMap((section) => section.questions);
  // Inactive sections and questions count too, so the form must contain exactly one of each, and
  // both must be active.
  return (
    sections.length === 1 &&
    questions.length === 1 &&
    questions.every(isPlainShortTextQuestion) &&
    hasOnlyValidActiveItems(sections, form) &&
    MODES_WITHOUT_START_POSITION.includes(parseFormSnapshot(form).formulario.geolocalizacao_modo)
  );
}
