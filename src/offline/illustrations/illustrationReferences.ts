/** Finds the questions of a frozen form that show an image. */
import { canonicalId, isActiveItem } from '../../form/formItems';
import type { RawFormSnapshot } from '../../form/records/formRecords';
import { digestCanonicalJson } from '../../text/data/canonicalJson';
import { throwCoded } from '../../text/data/codedErrors';
import { isUuid } from '../../text/data/identifiers';
import { memoiseByObject } from '../../text/data/memoiseByObject';
import { isRecord } from '../../text/data/records';
import { requireRecord } from '../localFirst/vaultEntries';

export interface IllustrationReference {
  questionId: string;
  /** Path of the image on the server. The phone identifies the image by the digest of this path. */
  path: string;
}

const ILLUSTRATION_MAX_PER_FORM = 128;
const MAX_PATH_LENGTH = 2048;

/** `form` is a frozen form, as an object or as JSON text. */
export function extractIllustrationReferences(form: unknown): IllustrationReference[] {
  const snapshot: unknown = typeof form === 'string' ? JSON.parse(form) : form;
  if (!isRecord(snapshot) || !Array.isArray(snapshot.secoes)) return [];
  const references = snapshot.secoes
    .map(requireRecord)
    .filter(isActiveItem)
    .flatMap((section) => {
      const questions = section.questions ?? section.perguntas;
      return Array.isArray(questions) ? questions.map(requireRecord).filter(isActiveItem) : [];
    })
    .flatMap(findIllustrationReference);
  const questionIds = new Set(references.map(({ questionId }) => questionId));
  if (references.length > ILLUSTRATION_MAX_PER_FORM || questionIds.size !== references.length) {
    throwCoded('ILLUSTRATION_PREPARATION_LIMIT');
  }
  return references;
}

/** Digest that a manifest stores to show which form it belongs to. */
export const illustrationReferencesDigest = memoiseByObject((form: RawFormSnapshot) =>
  digestCanonicalJson(extractIllustrationReferences(form)),
);

function findIllustrationReference(question: Record<string, unknown>): IllustrationReference[] {
  const path = question.imagem_ilustrativa_caminho;
  if (path == null || path === '') return [];
  const questionId = canonicalId(question as { id: string });
  if (typeof path !== 'string' || path.length > MAX_PATH_LENGTH || !isUuid(questionId)) {
    throwCoded('ILLUSTRATION_REFERENCE_INVALID');
  }
  return [{ questionId, path }];
}
