import { memoiseByObject } from './data/memoiseByObject';
import { foldTextPtBr } from './foldText';

export type TextSearch<Row> = (text: string) => (row: Row) => boolean;

/**
 * Searches what `textsIn` names of a row as people type: "joao" finds João. Returns the test for each row; an empty
 * text finds them all.
 */
export function searchIn<Row extends object>(textsIn: (row: Row) => unknown[]): TextSearch<Row> {
  // put together once for each row: people type fast
  const searchedText = memoiseByObject((row: Row) => foldTextPtBr(textsIn(row).join('\n')));
  return (text) => {
    const wanted = foldTextPtBr(text);
    return wanted ? (row) => searchedText(row).includes(wanted) : () => true;
  };
}
