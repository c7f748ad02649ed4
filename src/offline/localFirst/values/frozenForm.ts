/**
 * A frozen form as local work reads it: the questions that it asks, under the ids of the living form and in the one
 * order that server and phone use.
 */
import { canonicalId, isActiveItem, optionsOf, questionsOf, questionTypeOf } from '../../../form/formItems';
import { isOfflineProtocol2Eligible } from '../../../form/offlineEligibility';
import { isGeolocationMode } from '../../../form/positions/geolocation';
import type { FormQuestion, FormSection, FormSnapshot } from '../../../form/records/formRecords';
import { digestCanonicalJson } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import { isUuid } from '../../../text/data/identifiers';
import { oncePerObject } from '../../../text/data/oncePerObject';
import { requireRecord } from '../vaultEntries';

const MAX_QUESTIONS = 250;

export interface OfflineMediaOption {
  /** Without it, forms that ask for photos, signatures or files are not taken. */
  allowMedia?: boolean;
}

export interface ActiveStructure {
  sections: FormSection[];
  questions: FormQuestion[];
}

/** Fails with this code where the form isn't built as one. */
export function activeStructureOf(
  snapshot: FormSnapshot,
  code = 'START2_PREPARATION_INVALID',
): ActiveStructure {
  if (!Array.isArray(snapshot.secoes)) throwCoded(code);
  const sections = snapshot.secoes.filter(isActiveRecord).map((section) => {
    const questions = questionsOf(section);
    if (!Array.isArray(questions)) throwCoded(code);
    return {
      ...section,
      questions: questions.filter(isActiveRecord).map((question) => livingQuestion(question, code)),
    };
  });
  const questions = sections.flatMap((section) => section.questions);
  return { sections, questions: questions.sort((a, b) => (a.id < b.id ? -1 : 1)) };
}

const isActiveRecord = (item: object) => isActiveItem(requireRecord(item));

function livingQuestion(question: FormQuestion, code: string): FormQuestion {
  const options: unknown = optionsOf(question);
  const hasSoundOptions =
    Array.isArray(options) &&
    options.every((option) => isUuid(canonicalId(requireRecord(option) as { id: string })));
  if (!hasSoundOptions) throwCoded(code);
  return { ...question, id: canonicalId(question), tipo_pergunta_codigo: questionTypeOf(question) };
}

export function canBeFilledOffline(
  snapshot: FormSnapshot,
  { sections }: ActiveStructure,
  options?: OfflineMediaOption,
): boolean {
  try {
    const execution = { status: 'EM_ANDAMENTO' as const, formulario_snapshot: snapshot };
    return isOfflineProtocol2Eligible({ execution, sections }, options);
  } catch {
    // rules that can't even be read can't be followed
    return false;
  }
}

export const hasUniqueIds = (questions: FormQuestion[]) =>
  questions.every(({ id }) => isUuid(id)) && new Set(questions.map(({ id }) => id)).size === questions.length;

export function reconciliationQuestions(
  snapshot: FormSnapshot,
  options?: OfflineMediaOption,
): FormQuestion[] {
  const { geolocalizacao_modo = 'NAO_EXIGE' } = requireRecord(requireRecord(snapshot).formulario);
  if (snapshot.snapshot_schema_version !== 1 || !isGeolocationMode(geolocalizacao_modo)) {
    throwCoded('RECONCILIATION_SNAPSHOT_INCOMPATIBLE');
  }
  const structure = activeStructureOf(snapshot, 'RECONCILIATION_SNAPSHOT_INCOMPATIBLE');
  const { questions } = structure;
  const isSupported =
    questions.length > 0 &&
    questions.length <= MAX_QUESTIONS &&
    hasUniqueIds(questions) &&
    canBeFilledOffline(snapshot, structure, options);
  return isSupported ? questions : throwCoded('RECONCILIATION_FORM_UNSUPPORTED');
}

/** All executions of a page that have the same form share the same object. */
export const frozenFormDigest: (snapshot: FormSnapshot) => Promise<string> =
  oncePerObject(digestCanonicalJson);
