/** Parses what users type to find an execution by its number: 128, 000128, "ID 128", "#128". */
import { compareExecutionNumbers, formatExecutionNumber } from './executionNumbers';

/** Largest 64-bit integer: the server refuses larger numbers. */
const MAX_EXECUTION_ID_TEXT = '9223372036854775807';

export const EXECUTION_ID_SEARCH_HINT = `Informe um ID inteiro positivo de até ${MAX_EXECUTION_ID_TEXT}.`;

const NUMBER_QUERY = /^(?:id|#|execu[çc][ãa]o)?\s*([0-9]+)$/iu;

/** Matches "id" and "id 12", but not words such as "idade" and "idéia". */
const NUMBER_PREFIX = /^(?:#|(?:id|execu[çc][ãa]o)(?![\p{L}\p{N}_]))/iu;

export type ExecutionIdQuery =
  | { status: 'matched'; canonical: string; formatted: string }
  | { status: 'invalid'; message: string }
  | { status: 'not-id' };

export function parseExecutionIdQuery(text: string): ExecutionIdQuery {
  const invalid = { status: 'invalid', message: EXECUTION_ID_SEARCH_HINT } as const;
  const query = text.trim();
  if (!query) return invalid;
  const digits = NUMBER_QUERY.exec(query)?.[1];
  if (!digits) return looksLikeExecutionIdQuery(query) ? invalid : { status: 'not-id' };
  const canonical = digits.replace(/^0+/, '');
  if (!canonical || compareExecutionNumbers(canonical, MAX_EXECUTION_ID_TEXT) > 0) return invalid;
  return { status: 'matched', canonical, formatted: formatExecutionNumber(canonical) };
}

function looksLikeExecutionIdQuery(query: string): boolean {
  return NUMBER_PREFIX.test(query) || (/[0-9]/.test(query) && !/\s/.test(query));
}

export interface ExecutionNumberSearch {
  /** The number to send to the server; `formatted` is how it is shown. */
  canonical: string;
  formatted: string;
  textSearch: string;
  source: 'general' | 'advanced' | null;
  advancedError: string;
  generalError: string;
}

const EMPTY_SEARCH: ExecutionNumberSearch = {
  canonical: '',
  formatted: '',
  textSearch: '',
  source: null,
  advancedError: '',
  generalError: '',
};

/**
 * Combines a list's search box with its number field. A plain number in the box remains free text, as it may be part of
 * a target's code or name. While there is an error, the list isn't searched.
 */
export function parseExecutionNumberSearch(generalText: string, numberText: string): ExecutionNumberSearch {
  const textSearch = generalText.trim();
  if (numberText.trim()) {
    const query = parseExecutionIdQuery(numberText);
    if (query.status !== 'matched') {
      return { ...EMPTY_SEARCH, textSearch, advancedError: EXECUTION_ID_SEARCH_HINT };
    }
    const { canonical, formatted } = query;
    return { ...EMPTY_SEARCH, canonical, formatted, textSearch, source: 'advanced' };
  }
  if (!NUMBER_PREFIX.test(textSearch)) return { ...EMPTY_SEARCH, textSearch };
  const query = parseExecutionIdQuery(textSearch);
  if (query.status !== 'matched') return { ...EMPTY_SEARCH, generalError: EXECUTION_ID_SEARCH_HINT };
  return { ...EMPTY_SEARCH, canonical: query.canonical, formatted: query.formatted, source: 'general' };
}
