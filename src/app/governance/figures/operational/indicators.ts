/**
 * Formats the indicators of the operational dashboard. Those from `summary` are filtered; the numbers of users, teams,
 * targets and forms are not.
 */
import type { OperationalSummary } from '../../../../client/records/figures/operational';
import { rateText, scoreText, wholeText } from '../figureTexts';

/** Undefined while loading, null after an error. */
export type Reading<Data> = Data | null | undefined;

type Listed = readonly { ativo: boolean }[];

export interface OperationalReadings {
  summary: Reading<OperationalSummary>;
  users: Reading<Listed>;
  teams: Reading<Listed>;
  targets: Reading<Listed>;
  forms: Reading<Listed>;
}

/** Returns undefined while loading, and a dash (not a zero) after an error. */
function textOf<Data>(reading: Reading<Data>, write: (data: Data) => string | undefined) {
  return reading === undefined ? undefined : reading === null ? '—' : write(reading);
}

/** Returns null instead of dividing by zero. */
const share = (part: number | null, whole: number | null) => (whole ? (part ?? 0) / whole : null);

export function operationalIndicators({ summary, users, teams, targets, forms }: OperationalReadings) {
  const counted = (write: (cards: OperationalSummary['cards']) => string | undefined) =>
    textOf(summary, ({ cards }) => write(cards));
  const active = (list: Listed) => wholeText(list.filter(({ ativo }) => ativo).length);
  const all = (list: Listed) => wholeText(list.length);
  return {
    users: textOf(users, active),
    teams: textOf(teams, active),
    targets: textOf(targets, all),
    forms: textOf(forms, all),
    executions: counted((cards) => wholeText(cards.total_execucoes)),
    completion: counted((cards) => rateText(share(cards.finalizadas, cards.total_execucoes))),
    open: counted((cards) => wholeText((cards.pendentes ?? 0) + (cards.em_andamento ?? 0))),
    pending: counted((cards) => wholeText(cards.pendentes)),
    running: counted((cards) => wholeText(cards.em_andamento)),
    finished: counted((cards) => wholeText(cards.finalizadas)),
    score: counted((cards) => scoreText(cards.nota_media)),
    cancelled: counted((cards) => wholeText(cards.canceladas)),
    evidence: counted((cards) => wholeText(cards.total_evidencias)),
    evidencePerFinished: counted((cards) => scoreText(share(cards.total_evidencias, cards.finalizadas))),
    visitedTargets: counted((cards) => wholeText(cards.alvos_executados)),
    coverage: counted((cards) =>
      textOf(targets, (list) => rateText(share(cards.alvos_executados, list.length))),
    ),
    executors: counted((cards) => wholeText(cards.usuarios_executores)),
  };
}

export type OperationalIndicators = ReturnType<typeof operationalIndicators>;
