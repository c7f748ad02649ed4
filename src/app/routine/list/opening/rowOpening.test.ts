/*
 * Checks where a tap on the card and a tap on the action button lead for the same row. The table
 * cases run twice, online and offline, with a user who may respond and partly with one who may
 * not. Rows come from a small factory, and each decision is reduced to one string so that a table
 * cell can hold the expected outcome. Two further tests cover refusals with their reasons and a
 * user without access to the runner.
 */
import { describe, expect, test } from 'vitest';
import type { AvailableAction, ExecutionStatus } from '../../../../form/records/executionRecords';
import type { RoutineListRow } from '../../data/rows/routineRows';
import {
  decideWhatActionButtonOpens,
  decideWhatCardTapOpens,
  type OpenDecision,
  type OpeningContext,
} from './rowOpening';

const worker: OpeningContext = {
  isOfflineMode: false,
  hasIdentity: true,
  mayRespond: true,
  mayOpenRunner: true,
  scope: 'PROPRIAS',
  userId: 'joao',
};

/**
 * The marks are spread before the status and the action, so they can replace the default owner but
 * not these two. The cast allows rows that lack the remaining fields.
 */
const row = (
  status: ExecutionStatus,
  acao_disponivel: AvailableAction,
  marks: Partial<RoutineListRow>,
): RoutineListRow => ({ usuario_id: 'joao', ...marks, status, acao_disponivel }) as RoutineListRow;

const ready = { _work_package_operational: 'READY' };
const receivedOnly = { _work_package_operational: 'RECEIVED_ONLY' };

/**
 * A refusal becomes its reason and a runner the place it reads from, so `{ kind: 'runner', local:
 * false }` gives 'server'. Other decisions give their kind.
 */
const summary = (opening: OpenDecision) => {
  if (opening.kind === 'refused') return opening.reason;
  return opening.kind === 'runner' ? (opening.local ? 'phone' : 'server') : opening.kind;
};

const NEEDS_CONNECTION = 'Esta execução precisa de conexão para continuar neste aparelho.';

describe.each([
  ['online', false],
  ['offline', true],
])('%s', (_, isOfflineMode) => {
  const context = { ...worker, isOfflineMode };
  // Only the right to respond is taken away. `mayOpenRunner` stays true, which is why the card
  // still opens the phone's copy for this user while the button doesn't.
  const reader = { ...context, mayRespond: false };
  const whenAway = (away: string, online: string) => (isOfflineMode ? away : online);

  test.each([
    [
      'a planned execution',
      row('PENDENTE', 'INICIAR', ready),
      'phone',
      whenAway(
        'Esta execução ainda não está disponível offline. Conecte-se e atualize para continuar.',
        'start',
      ),
    ],
    [
      'a started execution',
      row('EM_ANDAMENTO', 'CONTINUAR', ready),
      'phone',
      whenAway(NEEDS_CONNECTION, 'notPermitted'),
    ],
    ['a correction', row('CORRECAO_SOLICITADA', 'CORRIGIR', ready), 'phone', 'notPermitted'],
  ])('opens %s from the phone if it was downloaded', (_name, opened, withRight, withoutRight) => {
    expect(summary(decideWhatCardTapOpens(opened, context))).toBe('phone');
    expect(summary(decideWhatCardTapOpens(opened, reader))).toBe('phone');
    expect(summary(decideWhatActionButtonOpens(opened, context))).toBe(withRight);
    expect(summary(decideWhatActionButtonOpens(opened, reader))).toBe(withoutRight);
  });

  test.each([
    ['a planned execution', row('PENDENTE', 'INICIAR', receivedOnly), 'start'],
    ['a started execution', row('EM_ANDAMENTO', 'CONTINUAR', receivedOnly), 'server'],
    ['a correction', row('CORRECAO_SOLICITADA', 'CORRIGIR', {}), 'server'],
  ])('opens %s only with a connection if it wasn’t downloaded', (_name, opened, online) => {
    // Online, the card of an execution that isn't on the phone leads to its result page, whereas
    // the button starts or continues it.
    expect(summary(decideWhatCardTapOpens(opened, context))).toBe(whenAway(NEEDS_CONNECTION, 'result'));
    expect(summary(decideWhatActionButtonOpens(opened, context))).toBe(whenAway(NEEDS_CONNECTION, online));
  });
});

test('explains why an execution can’t be opened: a colleague’s, a changed one, or one without its form', () => {
  const leader: OpeningContext = { ...worker, isOfflineMode: true, scope: 'EQUIPE' };
  const colleagues = row('PENDENTE', 'INICIAR', { usuario_id: 'rita' });
  expect(summary(decideWhatCardTapOpens(colleagues, leader))).toContain('da equipe precisa de conexão');
  // A conflict takes precedence over the message about the team, although the row still belongs to
  // a colleague.
  const conflicting = { ...colleagues, _work_package_conflict: 'WORK_PACKAGE_STATUS_CHANGED' };
  expect(summary(decideWhatActionButtonOpens(conflicting, leader))).toContain('Conflito detectado');
  // An execution created offline needs its form structure even when online: this context has
  // `isOfflineMode` false and is refused all the same.
  const created = row('PENDENTE', 'INICIAR', { _offline_created: true, _has_form_structure: false });
  expect(summary(decideWhatActionButtonOpens(created, worker))).toContain('sincronizar a estrutura');
});

test('doesn’t open the form for a user who may not fill it', () => {
  const viewer = { ...worker, mayRespond: false, mayOpenRunner: false };
  const created = row('PENDENTE', 'INICIAR', { _offline_created: true, _has_form_structure: true });
  expect(decideWhatCardTapOpens(created, viewer)).toEqual({ kind: 'notPermitted' });
  // The downloaded row falls back to its result page online, while the one created offline above
  // has no such fallback.
  expect(decideWhatCardTapOpens(row('PENDENTE', 'INICIAR', ready), viewer)).toEqual({ kind: 'result' });
});
