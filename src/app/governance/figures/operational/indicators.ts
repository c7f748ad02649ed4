/**
 * Formats the indicators of the operational dashboard. Those from `summary` are filtered; the numbers of users, teams,
 * targets and forms are not.
 */
import type { OperationalSummary } from '../../../../client/records/figures/operational';
import { formatNumber, formatPercentage, formatScore } from '../figureTexts';

/** Undefined while loading, null after an error. */
export type Loadable<Data> = Data | null | undefined;

/**
 * Rows may have more fields than this; counting needs only the flag, so the lists of filter
 * options fit as they are.
 */
type ActivatableRows = readonly { ativo: boolean }[];

/**
 * Each source has its own loading and error state, so a failed list of teams puts a dash on one
 * card while the others keep their numbers.
 */
export interface OperationalData {
  summary: Loadable<OperationalSummary>;
  users: Loadable<ActivatableRows>;
  teams: Loadable<ActivatableRows>;
  targets: Loadable<ActivatableRows>;
  forms: Loadable<ActivatableRows>;
}

/** Returns undefined while loading, and a dash (not a zero) after an error. */
function formatIfLoaded<Data>(loadable: Loadable<Data>, format: (data: Data) => string | undefined) {
  // An empty list counts as loaded and is passed to `format`, so it isn't confused with an error.
  return loadable === undefined ? undefined : loadable === null ? '—' : format(loadable);
}

/** Returns null instead of dividing by zero. */
const divideOrNull = (part: number | null, whole: number | null) => (whole ? (part ?? 0) / whole : null);

export function formatOperationalIndicators({ summary, users, teams, targets, forms }: OperationalData) {
  // Handles loading and errors once for all indicators from the summary, so that the callbacks
  // below can rely on `cards`.
  const formatFromSummary = (write: (cards: OperationalSummary['cards']) => string | undefined) =>
    formatIfLoaded(summary, ({ cards }) => write(cards));
  // Of three rows with one inactive, this counts two; `all` would count three.
  const active = (list: ActivatableRows) => formatNumber(list.filter(({ ativo }) => ativo).length);
  const all = (list: ActivatableRows) => formatNumber(list.length);
  // With 8 finished of 40 executions, `completion` formats 0.2; with none at all, it formats null.
  // `open` counts a missing part as 0, so null and 3 give 3. `coverage` needs two sources and
  // checks the summary first: its error gives a dash even while the targets are loading.
  return {
    users: formatIfLoaded(users, active),
    teams: formatIfLoaded(teams, active),
    targets: formatIfLoaded(targets, all),
    forms: formatIfLoaded(forms, all),
    executions: formatFromSummary((cards) => formatNumber(cards.total_execucoes)),
    completion: formatFromSummary((cards) =>
      formatPercentage(divideOrNull(cards.finalizadas, cards.total_execucoes)),
    ),
    open: formatFromSummary((cards) => formatNumber((cards.pendentes ?? 0) + (cards.em_andamento ?? 0))),
    pending: formatFromSummary((cards) => formatNumber(cards.pendentes)),
    running: formatFromSummary((cards) => formatNumber(cards.em_andamento)),
    finished: formatFromSummary((cards) => formatNumber(cards.finalizadas)),
    score: formatFromSummary((cards) => formatScore(cards.nota_media)),
    cancelled: formatFromSummary((cards) => formatNumber(cards.canceladas)),
    evidence: formatFromSummary((cards) => formatNumber(cards.total_evidencias)),
    evidencePerFinished: formatFromSummary((cards) =>
      formatScore(divideOrNull(cards.total_evidencias, cards.finalizadas)),
    ),
    visitedTargets: formatFromSummary((cards) => formatNumber(cards.alvos_executados)),
    coverage: formatFromSummary((cards) =>
      formatIfLoaded(targets, (list) => formatPercentage(divideOrNull(cards.alvos_executados, list.length))),
    ),
    executors: formatFromSummary((cards) => formatNumber(cards.usuarios_executores)),
  };
}

/**
 * Derived from the returned object, so a new indicator there also becomes a required key in
 * `buildIndicatorCards`.
 */
export type OperationalIndicators = ReturnType<typeof formatOperationalIndicators>;
