/**
 * Unsaved edits of a form's automation.
 *
 * A save replaces the whole automation on the server. So edits are first merged into the newest version, action by
 * action, which keeps what colleagues have saved. If both sides changed the same action, the user sees the conflict
 * before overwriting the colleague's change.
 */
import type { FormAutomation } from '../../../../../form/authoring/automationRecords';
import { findEdits, isFormDirty } from '../../../../core/saving/edits/edits';
import { type ActionDraft, draftOf, type References } from './actionDraft';
import { participantsOf } from './convergence';

export interface AutomationEdits {
  /** The automation as it was before the edits: base of the three-way merge. */
  start: FormAutomation;
  ativa: boolean;
  /** Whether the user has switched the automation off: then it isn't switched on automatically. */
  isLeftOff: boolean;
  actions: ActionDraft[];
  /** Ids of actions that were changed both here and by a colleague, in different ways. */
  contested: ReadonlySet<string>;
  /** Edits sent without a response. If the server has them, they are no colleague's change. */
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

/** Also true after a save without a response, as it may not be stored. */
export function hasEdits({ start, ativa, actions, lost }: AutomationEdits): boolean {
  return lost.length > 0 || isFormDirty([start.ativa, start.acoes.map(draftOf)], [ativa, actions]);
}

export const laidOver = (newest: FormAutomation, edits: AutomationEdits): AutomationEdits =>
  isFormDirty(edits.start, newest) ? merged(newest, edits) : edits;

/** Returns what remains to be saved after the server has `stored` a save, or null. */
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
    // an action that was deleted on one side and changed on the other stays until the user decides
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

/**
 * Whether both are equal, apart from values that the server has added. Recognises the user's own save after its
 * response was lost.
 */
function saysNothingElse(own: ActionDraft | undefined, other: ActionDraft | undefined): boolean {
  if (!own || !other) return own === other;
  // the server assigns the id of a new group
  const convergencia_grupo_id = own.convergencia_grupo_id ?? other.convergencia_grupo_id;
  return Object.keys(findEdits<ActionDraft>(other, { ...own, convergencia_grupo_id })).length === 0;
}

/**
 * Keeps the user's order if they have moved an action, otherwise the server's. New actions of the other side follow.
 */
function mergedOrder(earlier: Actions[], mine: Actions, theirs: Actions): string[] {
  const kept = (actions: Actions, others: Actions) =>
    [...actions.keys()].filter((id) => others.has(id)).join();
  const hasMoved = earlier.some((before) => kept(before, mine) !== kept(mine, before));
  return [...new Map(hasMoved ? [...mine, ...theirs] : [...theirs, ...mine]).keys()];
}

/** Returns undefined if the action has no conflict. */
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

/** Replaces the user's version of an action by the saved one. */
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

/** Drops periods that don't apply to an action's schedule. */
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
