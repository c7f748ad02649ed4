/** Whether somebody reads answers at a glance or in full, kept on their device. */
export type AnswersViewMode = 'compact' | 'detailed';

const KEY = 'tovalin:execution-result:view-mode';

export function readAnswersViewMode(): AnswersViewMode {
  try {
    return localStorage.getItem(KEY) === 'detailed' ? 'detailed' : 'compact';
  } catch {
    return 'compact';
  }
}

export function writeAnswersViewMode(mode: AnswersViewMode): void {
  try {
    localStorage.setItem(KEY, mode);
  } catch {
    // full or refused: it holds for this visit
  }
}
