/**
 * Reads the active questions of a form snapshot, with the ids of the editable form, in the order that server and phone
 * share.
 */
import { DB_FIRST_ENABLED, MEDIA_ENABLED } from '../../../boot/buildSettings';
import { activeSectionsAndQuestions, canonicalId } from '../../../form/formItems';
import { isOfflineProtocol2Eligible } from '../../../form/offlineEligibility';
import { isGeolocationMode } from '../../../form/positions/geolocation';
import {
  type FormQuestion,
  type FormSection,
  parseFormSnapshot,
  type RawFormSnapshot,
} from '../../../form/records/formRecords';
import { digestCanonicalJson } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import { isUuid } from '../../../text/data/identifiers';
import { memoiseByObject } from '../../../text/data/memoiseByObject';
import { requireRecord } from '../vaultEntries';

const MAX_QUESTIONS = 250;

export interface ActiveFormStructure {
  sections: FormSection[];
  questions: FormQuestion[];
}

/** Throws `code` if the form has no valid sections or options. */
export function getActiveFormStructure(
  snapshot: RawFormSnapshot,
  code = 'START2_PREPARATION_INVALID',
): ActiveFormStructure {
  if (!Array.isArray(snapshot.secoes)) throwCoded(code);
  const sections = activeSectionsAndQuestions(parseFormSnapshot(snapshot).secoes).map((section) => ({
    ...section,
    questions: section.questions.map((question) => withOriginalQuestionId(question, code)),
  }));
  const questions = sections.flatMap((section) => section.questions);
  return { sections, questions: questions.sort((a, b) => (a.id < b.id ? -1 : 1)) };
}

function withOriginalQuestionId(question: FormQuestion, code: string): FormQuestion {
  if (!question.options.every((option) => isUuid(canonicalId(option)))) throwCoded(code);
  return { ...question, id: canonicalId(question) };
}

export function canFillFormOffline(
  snapshot: RawFormSnapshot,
  { sections }: Pick<ActiveFormStructure, 'sections'>,
): boolean {
  try {
    const execution = { status: 'EM_ANDAMENTO' as const, formulario_snapshot: snapshot };
    // the upload without `DB_FIRST_ENABLED` can't contain photos and files
    const allowMedia = DB_FIRST_ENABLED && MEDIA_ENABLED;
    return isOfflineProtocol2Eligible({ execution, sections }, { allowMedia });
  } catch {
    // rules that can't be read can't be applied on the phone
    return false;
  }
}

/** False for modes that only newer versions of the app know. */
export function hasSupportedGeolocationMode(snapshot: RawFormSnapshot): boolean {
  const { geolocalizacao_modo } = requireRecord(requireRecord(snapshot).formulario);
  return isGeolocationMode(geolocalizacao_modo ?? 'NAO_EXIGE');
}

export const isSupportedFormVersion = (snapshot: RawFormSnapshot) =>
  hasSupportedGeolocationMode(snapshot) && parseFormSnapshot(snapshot).snapshot_schema_version === 1;

export const hasUniqueQuestionIds = (questions: FormQuestion[]) =>
  questions.every(({ id }) => isUuid(id)) && new Set(questions.map(({ id }) => id)).size === questions.length;

export function reconciliationQuestions(snapshot: RawFormSnapshot): FormQuestion[] {
  if (!isSupportedFormVersion(snapshot)) throwCoded('RECONCILIATION_SNAPSHOT_INCOMPATIBLE');
  const structure = getActiveFormStructure(snapshot, 'RECONCILIATION_SNAPSHOT_INCOMPATIBLE');
  const { questions } = structure;
  const isSupported =
    questions.length > 0 &&
    questions.length <= MAX_QUESTIONS &&
    hasUniqueQuestionIds(questions) &&
    canFillFormOffline(snapshot, structure);
  return isSupported ? questions : throwCoded('RECONCILIATION_FORM_UNSUPPORTED');
}

/** Memoised, as the executions of a page that have the same form share one object. */
export const digestFormSnapshot: (snapshot: RawFormSnapshot) => Promise<string> =
  memoiseByObject(digestCanonicalJson);
