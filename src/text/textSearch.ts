import { memoiseByObject } from './data/memoiseByObject';
import { foldTextPtBr } from './foldText';

export type TextSearch<Row> = (text: string) => (row: Row) => boolean;

/**
 * Creates a search over the texts that `textsIn` returns for a row. It ignores case and accents, so "joao" finds João;
 * an empty search finds every row.
 */
export function createTextSearch<Row extends object>(textsIn: (row: Row) => unknown[]): TextSearch<Row> {
  // memoised, as the search runs after each keystroke
  const searchedText = memoiseByObject((row: Row) => foldTextPtBr(textsIn(row).join('\n')));
  return (text) => {
    const wanted = foldTextPtBr(text);
    return wanted ? (row) => searchedText(row).includes(wanted) : () => true;
  };
}
