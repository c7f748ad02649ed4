/**
 * Unsaved edits of a form's automation.
 *
 * A save replaces the whole automation on the server. So edits are first merged into the newest version, action by
 * action, which keeps what colleagues have saved. If both sides changed the same action, the user sees the conflict
 * before overwriting the colleague's change.
 */
import type { FormAutomation } from '../../../../../form/authoring/automationRecords';
import { findEdits, isFormDirty } from '../../../../core/saving/edits/edits';
import {
  type AutomationActionDraft,
  type AutomationReferences,
  toAutomationActionDraft,
} from './actionDraft';
import { getAwaitedFormIds } from './convergence';

export interface AutomationEdits {
  /** The automation as it was before the edits: base of the three-way merge. */
  base: FormAutomation;
  ativa: boolean;
  /** Whether the user has switched the automation off. It is then no longer switched on automatically. */
  isSwitchedOff: boolean;
  actions: AutomationActionDraft[];
  /** Ids of actions that the user and a colleague have changed in different ways. */
  conflictIds: ReadonlySet<string>;
  /**
   * Edits that were sent but got no response. If the server has stored them, they don't count as a colleague's change.
   */
  unconfirmedSaves: readonly Pick<AutomationEdits, 'ativa' | 'actions'>[];
}

export const createAutomationEdits = (base: FormAutomation): AutomationEdits => ({
  base,
  ativa: base.ativa,
  isSwitchedOff: false,
  actions: base.acoes.map(toAutomationActionDraft),
  conflictIds: new Set(),
  unconfirmedSaves: [],
});

/** Also true if a save got no response, as the edits may not be stored. */
export function hasUnsavedEdits({ base, ativa, actions, unconfirmedSaves }: AutomationEdits): boolean {
  return (
    unconfirmedSaves.length > 0 ||
    isFormDirty([base.ativa, base.acoes.map(toAutomationActionDraft)], [ativa, actions])
  );
}

export const rebaseAutomationEdits = (newest: FormAutomation, edits: AutomationEdits): AutomationEdits =>
  isFormDirty(edits.base, newest) ? mergeAutomationEdits(newest, edits) : edits;

/** Returns the edits that the `stored` automation doesn't contain yet, or null if there are none. */
export function getEditsLeftToSave(stored: FormAutomation, edits: AutomationEdits): AutomationEdits | null {
  const left = { ...mergeAutomationEdits(stored, edits), unconfirmedSaves: [] };
  return hasUnsavedEdits(left) ? left : null;
}

function mergeAutomationEdits(newest: FormAutomation, edits: AutomationEdits): AutomationEdits {
  const { base, unconfirmedSaves } = edits;
  const before = mapActionsById(base.acoes.map(toAutomationActionDraft));
  const sent = unconfirmedSaves.map(({ actions }) => mapActionsById(actions));
  const mine = mapActionsById(edits.actions);
  const theirs = mapActionsById(newest.acoes.map(toAutomationActionDraft));
  const conflictIds = new Set<string>();
  const actions = mergeActionOrder([before, ...sent], mine, theirs).flatMap((id) => {
    const [old, own, other] = [before.get(id), mine.get(id), theirs.get(id)];
    const attempts = sent.map((actions) => actions.get(id));
    const isChangedHere =
      [old, ...attempts].some((state) => isFormDirty(state, own)) && !isEqualToStoredAction(own, other);
    const isChangedByOthers =
      isFormDirty(old, other) && !attempts.some((attempt) => isEqualToStoredAction(attempt, other));
    if (isChangedHere && (isChangedByOthers || edits.conflictIds.has(id))) conflictIds.add(id);
    // keeps an action that one user deleted and another changed, until the user decides
    return (isChangedHere ? (own ?? (isChangedByOthers ? other : undefined)) : other) ?? [];
  });
  return {
    ...edits,
    base: newest,
    ativa: [base, ...unconfirmedSaves].every(({ ativa }) => ativa === edits.ativa)
      ? newest.ativa
      : edits.ativa,
    actions,
    conflictIds,
  };
}

type ActionsById = ReadonlyMap<string, AutomationActionDraft>;

const mapActionsById = (actions: AutomationActionDraft[]): ActionsById =>
  new Map(actions.map((action) => [action.id, action]));

/**
 * Whether both actions are equal, apart from values that the server has added. Recognises the user's own save after a
 * lost response.
 */
function isEqualToStoredAction(
  own: AutomationActionDraft | undefined,
  other: AutomationActionDraft | undefined,
): boolean {
  if (!own || !other) return own === other;
  // a new group gets its id from the server, which doesn't count as a difference
  const convergencia_grupo_id = own.convergencia_grupo_id ?? other.convergencia_grupo_id;
  return Object.keys(findEdits<AutomationActionDraft>(other, { ...own, convergencia_grupo_id })).length === 0;
}

/**
 * Keeps the user's order if they have moved an action, otherwise the server's order. Actions missing in that order come
 * last.
 */
function mergeActionOrder(earlier: ActionsById[], mine: ActionsById, theirs: ActionsById): string[] {
  const sharedIds = (actions: ActionsById, others: ActionsById) =>
    [...actions.keys()].filter((id) => others.has(id)).join();
  const hasMoved = earlier.some((before) => sharedIds(before, mine) !== sharedIds(mine, before));
  return [...new Map(hasMoved ? [...mine, ...theirs] : [...theirs, ...mine]).keys()];
}

/** Returns undefined if the action has no conflict. */
export function describeActionConflict(
  { base, conflictIds }: AutomationEdits,
  action: AutomationActionDraft,
) {
  if (!conflictIds.has(action.id)) return undefined;
  const saved = base.acoes.find(({ id }) => id === action.id);
  if (!saved) {
    return { text: 'Outra pessoa excluiu esta ação. Ao salvar, ela volta.', acceptText: 'Excluir também' };
  }
  return isFormDirty(toAutomationActionDraft(saved), action)
    ? {
        text: 'Outra pessoa também alterou esta ação. Ao salvar, vale a sua versão.',
        acceptText: 'Usar a outra',
      }
    : { text: 'Outra pessoa alterou esta ação depois que você a excluiu.', acceptText: 'Manter' };
}

/** Replaces the user's version of an action by the saved one. */
export function discardActionEdits(edits: AutomationEdits, id: string): AutomationEdits {
  const saved = edits.base.acoes.find((action) => action.id === id);
  return {
    ...edits,
    actions: edits.actions.flatMap((action) => {
      if (action.id !== id) return action;
      return saved ? toAutomationActionDraft(saved) : [];
    }),
    conflictIds: new Set([...edits.conflictIds].filter((conflictId) => conflictId !== id)),
  };
}

const WITHOUT_PERIOD: AutomationActionDraft['programacao_modo'][] = [
  undefined,
  'DATA_ATUAL',
  'DEFINIR_FINALIZACAO',
];

/** Leaves out the period (such as 3 days) of actions that are scheduled without one. */
export function buildAutomationRequest(
  { ativa, isSwitchedOff, actions }: AutomationEdits,
  references: AutomationReferences,
) {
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
        convergencia_participante_formulario_ids: getAwaitedFormIds(action, references),
      }),
    })),
    manter_inativa: isSwitchedOff,
  };
}
