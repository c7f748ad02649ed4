/** How the user wants to see answers; stored in `localStorage`. */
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
    // `localStorage` is full or blocked: the choice lasts until the page is left
  }
}
