/** Checks how many photos a form requires, after its rules were evaluated. */
import { canonicalId } from './formItems';
import type { FormQuestion } from './records/formRecords';

const MISSING_PHOTO_TEXT = 'Adicione a foto obrigatória antes de continuar.';

export interface PhotoViolation {
  pergunta_id: string;
  minimo_fotos: number;
  maximo_fotos: number;
  fotos_encontradas: number;
}

/** Tells the worker how to correct the number of photos. Returns nothing if it is within the limits. */
export function describePhotoCountIssues({
  minimo_fotos,
  maximo_fotos,
  fotos_encontradas,
}: Omit<PhotoViolation, 'pergunta_id'>): string[] {
  const issues: string[] = [];
  if (fotos_encontradas < minimo_fotos) issues.push(MISSING_PHOTO_TEXT);
  if (maximo_fotos && fotos_encontradas > maximo_fotos) {
    issues.push(`Remova fotos excedentes. O limite é ${maximo_fotos}.`);
  }
  return issues;
}

interface RuleResult {
  applicable: ReadonlySet<string>;
  required: ReadonlySet<string>;
}

/** Finds questions with too few or too many photos. An optional question without photos is valid. */
export function findPhotoCountViolations(
  questions: readonly FormQuestion[],
  { applicable, required }: RuleResult,
  countPhotos: (questionId: string) => number,
): PhotoViolation[] {
  return questions.flatMap((question) => {
    const id = canonicalId(question);
    const isPhoto = question.tipo_pergunta_codigo === 'FOTO';
    if (!applicable.has(id) || !(isPhoto || question.exige_foto)) return [];
    const isNeeded = isPhoto ? required.has(id) : true;
    const found = countPhotos(id);
    if (!isNeeded && found === 0) return [];
    const minimum = Math.max(question.minimo_fotos, isNeeded ? 1 : 0);
    const maximum = question.maximo_fotos;
    const isSound = found >= minimum && (maximum <= 0 || found <= maximum);
    if (isSound) return [];
    return [{ pergunta_id: id, minimo_fotos: minimum, maximo_fotos: maximum, fotos_encontradas: found }];
  });
}
