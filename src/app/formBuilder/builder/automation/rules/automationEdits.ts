/**
 * The automation of a form as one person has changed it. The server keeps it as a whole, and a save replaces all of it.
 * So what was changed is laid over the newest state, action by action: whoever works on the same automation keeps
 * theirs. Where two people have changed the same action, the one who saves later is told before the other's is lost.
 */
import type { FormAutomation } from '../../../../../form/authoring/automationRecords';
import { isFormDirty } from '../../../../core/widgets/forms/formState';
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
}

export const withoutEdits = (start: FormAutomation): AutomationEdits => ({
  start,
  ativa: start.ativa,
  isLeftOff: false,
  actions: start.acoes.map(draftOf),
  contested: new Set(),
});

export function hasEdits({ start, ativa, actions }: AutomationEdits): boolean {
  return isFormDirty([start.ativa, start.acoes.map(draftOf)], [ativa, actions]);
}

export function laidOver(newest: FormAutomation, edits: AutomationEdits): AutomationEdits {
  const { start } = edits;
  if (!isFormDirty(start, newest)) return edits;
  const before = byId(start.acoes.map(draftOf));
  const mine = byId(edits.actions);
  const theirs = byId(newest.acoes.map(draftOf));
  const contested = new Set<string>();
  const actions = mergedOrder([...before.keys()], [...mine.keys()], [...theirs.keys()]).flatMap((id) => {
    const [old, own, other] = [before.get(id), mine.get(id), theirs.get(id)];
    const isMine = isFormDirty(old, own) && !saysNothingElse(own, other);
    const isTheirs = isFormDirty(old, other);
    if (isMine && (isTheirs || edits.contested.has(id))) contested.add(id);
    // what only one of them has deleted stays until somebody has looked at it
    return (isMine ? (own ?? (isTheirs ? other : undefined)) : other) ?? [];
  });
  return {
    ...edits,
    start: newest,
    ativa: edits.ativa === start.ativa ? newest.ativa : edits.ativa,
    actions,
    contested,
  };
}

const byId = (actions: ActionDraft[]) => new Map(actions.map((action) => [action.id, action]));

/** The server adds what follows from an action; the answer to a save that got lost is no change of somebody else. */
const saysNothingElse = (own: ActionDraft | undefined, other: ActionDraft | undefined) =>
  own && other ? !isFormDirty(other, { ...other, ...own }) : own === other;

/** Whoever has moved something decides about the order; what the other has added follows. */
function mergedOrder(before: string[], mine: string[], theirs: string[]): string[] {
  const kept = (ids: string[], others: string[]) => ids.filter((id) => others.includes(id)).join();
  const hasMoved = kept(before, mine) !== kept(mine, before);
  return [...new Set(hasMoved ? [...mine, ...theirs] : [...theirs, ...mine])];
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

/** What is sent: everything, and only what belongs to it. */
export function automationBody({ ativa, isLeftOff, actions }: AutomationEdits, references: References) {
  return {
    ativa,
    acoes: actions.map(({ runs: _, ...action }) => ({
      ...action,
      programacao_modo: action.programacao_modo ?? 'DATA_ATUAL',
      ...(action.programacao_modo !== 'APOS_PERIODO' && {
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
