/**
 * Which executions can be filled with no connection, and how their answers travel afterwards: protocol 1 carries
 * nothing but short texts, protocol 2 every type of question.
 */
import { isRecord } from '../text/data/records';
import { FILE_CATEGORY_OPTIONS, MAX_FILE_SIZE_MB, MAX_FILES } from './fileChecks';
import {
  activeQuestionOptions,
  activeSectionsAndQuestions,
  isActiveItem,
  isSoundForm,
  questionsOf,
  questionTypeOf,
} from './formItems';
import { traitsOf } from './questionTypes';
import type { ExecutionRecord } from './records/executionRecords';
import type { FormQuestion, FormSection, GeolocationMode } from './records/formRecords';
import { carriesNoActiveRule, isRuleSetSupportedOffline } from './rules/offlineSupport';
import { isNotaConfigSupportedOffline } from './scores/ratings';

export type OfflineProtocol = 1 | 2;

interface ExecutionToPrepare {
  execution: Pick<ExecutionRecord, 'status'> &
    Partial<Pick<ExecutionRecord, 'iniciado_em' | 'snapshot_criado_em' | 'formulario_snapshot'>>;
  sections: FormSection[];
}

const MODES_WITHOUT_START_POSITION: readonly GeolocationMode[] = ['NAO_EXIGE', 'EXIGE_FINALIZACAO'];

const isWholeNumber = (value: number, min: number, max = Number.POSITIVE_INFINITY) =>
  Number.isInteger(value) && value >= min && value <= max;

/** Whether the phone can hold the worker to the question's limits on photos and files. */
export function isMediaConfigSupportedOffline(question: FormQuestion): boolean {
  const type = questionTypeOf(question);
  const minPhotos = question.minimo_fotos ?? 0;
  const maxPhotos = question.maximo_fotos ?? 0;
  const hasSoundPhotoLimits =
    isWholeNumber(minPhotos, 0) && (maxPhotos === 0 || isWholeNumber(maxPhotos, minPhotos));
  if ((type === 'FOTO' || question.exige_foto) && !hasSoundPhotoLimits) return false;
  if (type !== 'ARQUIVO') return true;

  const categories = question.tipos_permitidos;
  const hasKnownCategories =
    categories == null ||
    (categories.length > 0 &&
      categories.every((key) => FILE_CATEGORY_OPTIONS.some((option) => option.key === key)));
  return (
    hasKnownCategories &&
    isWholeNumber(question.maximo_arquivos ?? 1, 1, MAX_FILES) &&
    isWholeNumber(question.tamanho_maximo_mb ?? 10, 1, MAX_FILE_SIZE_MB)
  );
}

/** Anything that cannot be read counts as inactive. */
export function snapshotHasInactiveItems(snapshot: unknown): boolean {
  if (!isRecord(snapshot) || !Array.isArray(snapshot.secoes)) return false;
  const isInactive = (item: unknown) => !isRecord(item) || !isActiveItem(item);
  return snapshot.secoes.some((section: unknown) => {
    if (!isRecord(section) || isInactive(section)) return true;
    const questions = section.questions ?? section.perguntas;
    return Array.isArray(questions) && questions.some(isInactive);
  });
}

function isPlainShortText(question: FormQuestion): boolean {
  return (
    isActiveItem(question) &&
    questionTypeOf(question) === 'TEXTO_CURTO' &&
    !question.pontua &&
    !question.exige_foto &&
    !question.permite_observacao &&
    carriesNoActiveRule(question)
  );
}

/**
 * Whether the phone can read every part of the form: it couldn't hold the worker to a part that it has to pass over.
 */
const isSoundStructure = ({ execution, sections }: ExecutionToPrepare) =>
  isSoundForm(sections) && isSoundForm(execution.formulario_snapshot?.secoes);

function fitsProtocol1(structure: ExecutionToPrepare): boolean {
  if (!isSoundStructure(structure)) return false;
  const { execution, sections } = structure;
  const questions = sections.flatMap(questionsOf);
  return (
    execution.status === 'EM_ANDAMENTO' &&
    questions.length > 0 &&
    !snapshotHasInactiveItems(execution.formulario_snapshot) &&
    sections.every(isActiveItem) &&
    questions.every(isPlainShortText)
  );
}

/** The media that a form asks for can be kept on the phone; without `allowMedia` it must not ask for any. */
export function isOfflineProtocol2Eligible(
  structure: ExecutionToPrepare,
  { allowMedia = true } = {},
): boolean {
  const { execution, sections } = structure;
  const form = execution.formulario_snapshot;
  if (execution.status !== 'EM_ANDAMENTO' || !form || !isSoundStructure(structure)) return false;
  const activeSections = activeSectionsAndQuestions(sections);
  const questions = activeSections.flatMap((section) => section.questions);
  return (
    questions.length > 0 &&
    questions.every((question) => canAnswerOffline(question, allowMedia)) &&
    isRuleSetSupportedOffline(form, sections)
  );
}

function canAnswerOffline(question: FormQuestion, allowMedia: boolean): boolean {
  const type = questionTypeOf(question);
  const { kind, valueField } = traitsOf(type);
  const needsOptions = valueField === 'opcao_id' || valueField === 'opcao_ids';
  const asksForMedia = kind === 'media' || question.exige_foto === true;
  return (
    kind !== null &&
    (!asksForMedia || (allowMedia && isMediaConfigSupportedOffline(question))) &&
    (type !== 'NOTA' || isNotaConfigSupportedOffline(question)) &&
    (!needsOptions || activeQuestionOptions(question).length > 0)
  );
}

/** The protocol by which a started execution is filled offline; null when it has to stay online. */
export function offlineProtocolFor(structure: ExecutionToPrepare, allowForms = true): OfflineProtocol | null {
  if (fitsProtocol1(structure)) return 1;
  return allowForms && isOfflineProtocol2Eligible(structure) ? 2 : null;
}

/** The same for an execution that is still to be started: one short text, and no position needed at the start. */
export function isOfflineStartEligible(structure: ExecutionToPrepare): 1 | null {
  if (!isSoundStructure(structure)) return null;
  const { execution, sections } = structure;
  const form = execution.formulario_snapshot;
  const isFrozen = Boolean(execution.snapshot_criado_em && form) && !snapshotHasInactiveItems(form);
  const questions = sections.flatMap(questionsOf);
  const isEligible =
    execution.status === 'PENDENTE' &&
    !execution.iniciado_em &&
    isFrozen &&
    MODES_WITHOUT_START_POSITION.includes(form?.formulario?.geolocalizacao_modo ?? 'NAO_EXIGE') &&
    sections.length === 1 &&
    sections.every(isActiveItem) &&
    questions.length === 1 &&
    questions.every(isPlainShortText);
  return isEligible ? 1 : null;
}
