/*
 * Checks how one user's unsaved edits are merged with a newer stored automation. Fixtures start
 * from the actions "a" and "b" and change only the draft side, so the base still shows what the
 * user began with. The tests then pass these edits and a colleague's version through the merge and
 * compare order, content and conflicts. The later tests cover saves whose response was lost, where
 * the stored automation may already hold the user's own edits.
 */
import { describe, expect, it } from 'vitest';
import type { AutomationAction, FormAutomation } from '../../../../../form/authoring/automationRecords';
import type { AutomationActionDraft } from './actionDraft';
import {
  type AutomationEdits,
  createAutomationEdits,
  describeActionConflict,
  discardActionEdits,
  getEditsLeftToSave,
  hasUnsavedEdits,
  rebaseAutomationEdits,
} from './automationEdits';

const action = (id: string, details: Partial<AutomationAction> = {}): AutomationAction => ({
  id,
  tipo: 'ATIVAR_ALVO',
  ativa: true,
  programacao_modo: 'DATA_ATUAL',
  ...details,
});
const automation = (...acoes: AutomationAction[]): FormAutomation => ({ id: 'auto', ativa: true, acoes });
const off = { ativa: false };
const otherKind = { tipo: 'INATIVAR_ALVO' } as const;

/** Returns a user's edits of an automation with the actions "a" and "b". */
function edited(change: (actions: AutomationActionDraft[]) => AutomationActionDraft[]): AutomationEdits {
  // Only `actions` is replaced; `base` keeps the untouched "a" and "b", and the merge finds the
  // user's edits by comparing the two.
  const edits = createAutomationEdits(automation(action('a'), action('b')));
  return { ...edits, actions: change(edits.actions) };
}
const switchedOff = edited(([a, ...rest]) => [{ ...(a as AutomationActionDraft), ...off }, ...rest]);
const withoutFirst = edited(([, ...rest]) => rest);
/**
 * Flattens the edits to strings such as "a ATIVAR_ALVO false", so that a comparison also covers
 * the order of the actions. The set of conflicts becomes an array.
 */
const outcome = ({ actions, conflictIds }: AutomationEdits) => [
  actions.map(({ id, ativa, tipo }) => `${id} ${tipo} ${ativa}`),
  [...conflictIds],
];

describe('two users who edit the same automation', () => {
  it('keeps the edits of both users if they changed different actions of an automation', () => {
    // The colleague deleted "b" and added "c". As the user never touched "b", its deletion is
    // accepted without a conflict.
    const theirs = automation(action('a'), action('c'));
    expect(outcome(rebaseAutomationEdits(theirs, switchedOff))).toEqual([
      ['a ATIVAR_ALVO false', 'c ATIVAR_ALVO true'],
      [],
    ]);
    expect(outcome(rebaseAutomationEdits(theirs, withoutFirst))).toEqual([['c ATIVAR_ALVO true'], []]);
    // "new" is in neither the base nor the stored version, so it counts as the user's addition and
    // goes after the server's actions.
    const added = edited((actions) => [...actions, { id: 'new', ativa: true }]);
    expect(rebaseAutomationEdits(theirs, added).actions.map(({ id }) => id)).toEqual(['a', 'c', 'new']);
  });

  it('keeps the new order of automatic actions if one of two users has changed it', () => {
    const moved = edited((actions) => actions.toReversed());
    const ids = (newest: FormAutomation, edits: AutomationEdits) =>
      rebaseAutomationEdits(newest, edits).actions.map(({ id }) => id);
    // The user's order "b,a" differs from the base order "a,b", so it wins, and the unknown "c" is
    // appended.
    expect(ids(automation(action('a'), action('b'), action('c')), moved)).toEqual(['b', 'a', 'c']);
    expect(ids(automation(action('b'), action('a')), switchedOff)).toEqual(['b', 'a']);
  });

  it.each([
    [
      'changed the same action',
      switchedOff,
      automation(action('a', otherKind), action('b')),
      'vale a sua versão',
      'a INATIVAR_ALVO true',
    ],
    ['deleted the edited action', switchedOff, automation(action('b')), 'Ao salvar, ela volta', undefined],
    [
      'changed the deleted action',
      withoutFirst,
      automation(action('a', off), action('b')),
      'depois que você',
      'a ATIVAR_ALVO false',
    ],
  ])('warns that a colleague has %s, and can restore their version', (_, edits, theirs, text, left) => {
    const merged = rebaseAutomationEdits(theirs, edits);
    // Found even if the user deleted "a", because the merge brings back a deleted action that a
    // colleague has changed.
    const contested = merged.actions.find(({ id }) => id === 'a') as AutomationActionDraft;
    expect(describeActionConflict(merged, contested)?.text).toContain(text);
    const givenWay = discardActionEdits(merged, 'a');
    expect(hasUnsavedEdits(givenWay)).toBe(false);
    // `left` is undefined if the colleague deleted "a"; the filter then leaves only "b".
    expect(outcome(givenWay)).toEqual([[left, 'b ATIVAR_ALVO true'].filter(Boolean), []]);
  });

  it('if the response to a save was lost, doesn’t mistake that save for a colleague’s edit', () => {
    // Values that the server fills in by itself, which must not look like a colleague's change.
    const added = { designado_usuario_nome: 'Ana', convergencia_grupo_id: 'new' };
    const arrived = automation(action('a', { ...off, ...added }), action('b'));
    const emptied = edited(([a, ...rest]) => [
      { ...(a as AutomationActionDraft), ...off, condicao: undefined, convergencia_grupo_id: undefined },
      ...rest,
    ]);
    // `unconfirmedSaves` is empty here, so the save is recognised only because the user's actions
    // equal the stored ones. `emptied` adds keys that are explicitly undefined, which must count
    // like missing ones.
    for (const own of [switchedOff, emptied]) {
      const merged = rebaseAutomationEdits(arrived, own);
      expect(merged.conflictIds.size).toBe(0);
      expect(hasUnsavedEdits(merged)).toBe(false);
      // the result is the same before and after the stored automation is reloaded
      for (const base of [own.base, arrived])
        expect(getEditsLeftToSave(arrived, { ...own, base })).toBeNull();
    }
  });

  const untouched = edited((actions) => actions);
  // Each row holds the edits that were sent, the user's edits since then and the expected first
  // action. In the first row the draft equals the base again, so only the comparison with the lost
  // save reveals that "a" must be switched back on.
  it.each([
    ['the user undid the edit', switchedOff, untouched, 'a ATIVAR_ALVO true'],
    [
      'the user edited the action again',
      switchedOff,
      edited(([a, ...rest]) => [{ ...(a as AutomationActionDraft), ...otherKind }, ...rest]),
      'a INATIVAR_ALVO true',
    ],
    [
      'the user undid a move and a new action',
      edited((actions) => [...actions.toReversed(), { ...action('c'), runs: 'SEMPRE' }]),
      untouched,
      'a ATIVAR_ALVO true',
    ],
  ])('after the response to a save was lost, still saves later edits: %s', (_, lostSave, since, first) => {
    const arrived = automation(
      ...lostSave.actions.map(({ id, ...sent }) => action(id, sent as AutomationAction)),
    );
    const edits = { ...since, unconfirmedSaves: [lostSave] };
    // the merge gives the same result after a reload as after the next save
    for (const merged of [
      rebaseAutomationEdits(arrived, edits),
      getEditsLeftToSave(arrived, edits) ?? createAutomationEdits(arrived),
    ]) {
      // `getEditsLeftToSave` clears the unconfirmed saves, so its result passes only if the
      // actions really differ from the stored ones. If it returned null, the fallback would have
      // no edits and fail here.
      expect(hasUnsavedEdits(merged)).toBe(true);
      expect(outcome(merged)).toEqual([[first, 'b ATIVAR_ALVO true'], []]);
    }
  });
});
