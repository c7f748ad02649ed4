/**
 * The automation of a form as one person has changed it. The server keeps it as a whole, and a save replaces all of it.
 * So what was changed is laid over the newest state, action by action: whoever works on the same automation keeps
 * theirs. Where two people have changed the same action, the one who saves later is told before the other's is lost.
 */
import type { FormAutomation } from '../../../../../form/authoring/automationRecords';
import { findEdits, isFormDirty } from '../../../../core/saving/edits/edits';
import { type ActionDraft, draftOf, type References } from './actionDraft';
import { participantsOf } from './convergence';

export interface AutomationEdits {
  /** What the changes were made to. */
  start: FormAutomation;
  ativa: boolean;
  /** Switched off on purpose: it isn't switched on by itself. */
  isLeftOff: boolean;
  actions: ActionDraft[];
  /** The ids of actions that somebody else has changed, too, and differently. */
  contested: ReadonlySet<string>;
  /** As they were at each save without a response: what the server has of these is no change of somebody else. */
  lost: readonly Pick<AutomationEdits, 'ativa' | 'actions'>[];
}

export const withoutEdits = (start: FormAutomation): AutomationEdits => ({
  start,
  ativa: start.ativa,
  isLeftOff: false,
  actions: start.acoes.map(draftOf),
  contested: new Set(),
  lost: [],
});

/** Until the response to a save, nobody knows that there is nothing to save. */
export function hasEdits({ start, ativa, actions, lost }: AutomationEdits): boolean {
  return lost.length > 0 || isFormDirty([start.ativa, start.acoes.map(draftOf)], [ativa, actions]);
}

export const laidOver = (newest: FormAutomation, edits: AutomationEdits): AutomationEdits =>
  isFormDirty(edits.start, newest) ? merged(newest, edits) : edits;

/** What is left to be saved once the server has `stored` a save. */
export function editsSince(stored: FormAutomation, edits: AutomationEdits): AutomationEdits | null {
  const left = { ...merged(stored, edits), lost: [] };
  return hasEdits(left) ? left : null;
}

function merged(newest: FormAutomation, edits: AutomationEdits): AutomationEdits {
  const { start, lost } = edits;
  const before = byId(start.acoes.map(draftOf));
  const sent = lost.map(({ actions }) => byId(actions));
  const mine = byId(edits.actions);
  const theirs = byId(newest.acoes.map(draftOf));
  const contested = new Set<string>();
  const actions = mergedOrder([before, ...sent], mine, theirs).flatMap((id) => {
    const [old, own, other] = [before.get(id), mine.get(id), theirs.get(id)];
    const attempts = sent.map((actions) => actions.get(id));
    const isMine =
      [old, ...attempts].some((state) => isFormDirty(state, own)) && !saysNothingElse(own, other);
    const isTheirs = isFormDirty(old, other) && !attempts.some((attempt) => saysNothingElse(attempt, other));
    if (isMine && (isTheirs || edits.contested.has(id))) contested.add(id);
    // what only one of them has deleted stays until somebody has looked at it
    return (isMine ? (own ?? (isTheirs ? other : undefined)) : other) ?? [];
  });
  return {
    ...edits,
    start: newest,
    ativa: [start, ...lost].every(({ ativa }) => ativa === edits.ativa) ? newest.ativa : edits.ativa,
    actions,
    contested,
  };
}

type Actions = ReadonlyMap<string, ActionDraft>;

const byId = (actions: ActionDraft[]): Actions => new Map(actions.map((action) => [action.id, action]));

/** The server adds what follows from an action; the response to a save that got lost is no change of somebody else. */
function saysNothingElse(own: ActionDraft | undefined, other: ActionDraft | undefined): boolean {
  if (!own || !other) return own === other;
  // a new group gets its id from the server
  const convergencia_grupo_id = own.convergencia_grupo_id ?? other.convergencia_grupo_id;
  return Object.keys(findEdits<ActionDraft>(other, { ...own, convergencia_grupo_id })).length === 0;
}

/** Whoever has moved something decides about the order; what the other has added follows. */
function mergedOrder(earlier: Actions[], mine: Actions, theirs: Actions): string[] {
  const kept = (actions: Actions, others: Actions) =>
    [...actions.keys()].filter((id) => others.has(id)).join();
  const hasMoved = earlier.some((before) => kept(before, mine) !== kept(mine, before));
  return [...new Map(hasMoved ? [...mine, ...theirs] : [...theirs, ...mine]).keys()];
}

/** Nothing for an action that only one person has changed. */
export function contestText({ start, contested }: AutomationEdits, action: ActionDraft) {
  if (!contested.has(action.id)) return undefined;
  const saved = start.acoes.find(({ id }) => id === action.id);
  if (!saved) {
    return { text: 'Outra pessoa excluiu esta ação. Ao salvar, ela volta.', giveWayText: 'Excluir também' };
  }
  return isFormDirty(draftOf(saved), action)
    ? {
        text: 'Outra pessoa também alterou esta ação. Ao salvar, vale a sua versão.',
        giveWayText: 'Usar a outra',
      }
    : { text: 'Outra pessoa alterou esta ação depois que você a excluiu.', giveWayText: 'Manter' };
}

/** Gives up one's own changes of an action. */
export function withSavedAction(edits: AutomationEdits, id: string): AutomationEdits {
  const saved = edits.start.acoes.find((action) => action.id === id);
  return {
    ...edits,
    actions: edits.actions.flatMap((action) => {
      if (action.id !== id) return action;
      return saved ? draftOf(saved) : [];
    }),
    contested: new Set([...edits.contested].filter((contestedId) => contestedId !== id)),
  };
}

const WITHOUT_PERIOD: ActionDraft['programacao_modo'][] = [undefined, 'DATA_ATUAL', 'DEFINIR_FINALIZACAO'];

/** What is sent: everything, and only what belongs to it. */
export function automationBody({ ativa, isLeftOff, actions }: AutomationEdits, references: References) {
  return {
    ativa,
    acoes: actions.map(({ runs: _, ...action }) => ({
      ...action,
      programacao_modo: action.programacao_modo ?? 'DATA_ATUAL',
      ...(WITHOUT_PERIOD.includes(action.programacao_modo) && {
        programacao_quantidade: undefined,
        programacao_unidade: undefined,
      }),
      ...(action.aguardar_convergencia && {
        convergencia_participante_formulario_ids: participantsOf(action, references),
      }),
    })),
    manter_inativa: isLeftOff,
  };
}
