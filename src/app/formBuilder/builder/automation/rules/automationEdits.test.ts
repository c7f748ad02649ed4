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
  const edits = createAutomationEdits(automation(action('a'), action('b')));
  return { ...edits, actions: change(edits.actions) };
}
const switchedOff = edited(([a, ...rest]) => [{ ...(a as AutomationActionDraft), ...off }, ...rest]);
const withoutFirst = edited(([, ...rest]) => rest);
const outcome = ({ actions, conflictIds }: AutomationEdits) => [
  actions.map(({ id, ativa, tipo }) => `${id} ${tipo} ${ativa}`),
  [...conflictIds],
];

describe('two people at the same automation', () => {
  it('keeps what each has done to other actions', () => {
    const theirs = automation(action('a'), action('c'));
    expect(outcome(rebaseAutomationEdits(theirs, switchedOff))).toEqual([
      ['a ATIVAR_ALVO false', 'c ATIVAR_ALVO true'],
      [],
    ]);
    expect(outcome(rebaseAutomationEdits(theirs, withoutFirst))).toEqual([['c ATIVAR_ALVO true'], []]);
    const added = edited((actions) => [...actions, { id: 'new', ativa: true }]);
    expect(rebaseAutomationEdits(theirs, added).actions.map(({ id }) => id)).toEqual(['a', 'c', 'new']);
  });

  it('keeps the order of whoever has moved something', () => {
    const moved = edited((actions) => actions.toReversed());
    const ids = (newest: FormAutomation, edits: AutomationEdits) =>
      rebaseAutomationEdits(newest, edits).actions.map(({ id }) => id);
    expect(ids(automation(action('a'), action('b'), action('c')), moved)).toEqual(['b', 'a', 'c']);
    expect(ids(automation(action('b'), action('a')), switchedOff)).toEqual(['b', 'a']);
  });

  it.each([
    [
      'changed it',
      switchedOff,
      automation(action('a', otherKind), action('b')),
      'vale a sua versão',
      'a INATIVAR_ALVO true',
    ],
    ['deleted it', switchedOff, automation(action('b')), 'Ao salvar, ela volta', undefined],
    [
      'changed what was deleted',
      withoutFirst,
      automation(action('a', off), action('b')),
      'depois que você',
      'a ATIVAR_ALVO false',
    ],
  ])('says so where somebody else has %s, and can let that stand', (_, edits, theirs, text, left) => {
    const merged = rebaseAutomationEdits(theirs, edits);
    const contested = merged.actions.find(({ id }) => id === 'a') as AutomationActionDraft;
    expect(describeActionConflict(merged, contested)?.text).toContain(text);
    const givenWay = discardActionEdits(merged, 'a');
    expect(hasUnsavedEdits(givenWay)).toBe(false);
    expect(outcome(givenWay)).toEqual([[left, 'b ATIVAR_ALVO true'].filter(Boolean), []]);
  });

  it('finds nobody else in a save of one’s own whose response got lost', () => {
    const added = { designado_usuario_nome: 'Ana', convergencia_grupo_id: 'new' };
    const arrived = automation(action('a', { ...off, ...added }), action('b'));
    const emptied = edited(([a, ...rest]) => [
      { ...(a as AutomationActionDraft), ...off, condicao: undefined, convergencia_grupo_id: undefined },
      ...rest,
    ]);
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
  it.each([
    ['taken back', switchedOff, untouched, 'a ATIVAR_ALVO true'],
    [
      'changed further',
      switchedOff,
      edited(([a, ...rest]) => [{ ...(a as AutomationActionDraft), ...otherKind }, ...rest]),
      'a INATIVAR_ALVO true',
    ],
    [
      'another order and a new action, both taken back',
      edited((actions) => [...actions.toReversed(), { ...action('c'), runs: 'SEMPRE' }]),
      untouched,
      'a ATIVAR_ALVO true',
    ],
  ])('saves over it what has been done since: %s', (_, lostSave, since, first) => {
    const arrived = automation(
      ...lostSave.actions.map(({ id, ...sent }) => action(id, sent as AutomationAction)),
    );
    const edits = { ...since, unconfirmedSaves: [lostSave] };
    // the merge gives the same result after a reload as after the next save
    for (const merged of [
      rebaseAutomationEdits(arrived, edits),
      getEditsLeftToSave(arrived, edits) ?? createAutomationEdits(arrived),
    ]) {
      expect(hasUnsavedEdits(merged)).toBe(true);
      expect(outcome(merged)).toEqual([[first, 'b ATIVAR_ALVO true'], []]);
    }
  });
});
