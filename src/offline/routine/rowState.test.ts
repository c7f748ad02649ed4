/*
 * Checks how the server's status and action for an execution combine with the progress kept on the
 * phone into the status, action and label of its row. Each case goes through `describeRow`, which
 * fills in the progress flags a case leaves out. The first table covers progress without a
 * `localFirstState`, the second covers progress that has one.
 */
import { expect, test } from 'vitest';
import type { AvailableAction, ExecutionStatus } from '../../form/records/executionRecords';
import type { LocalExecutionProgress } from './localProgress';
import { describeRoutineRowState } from './rowState';

/**
 * The first three members are the input, the last is the expected result. They share one tuple so
 * that the test title can print all four.
 */
type Case = [
  ExecutionStatus,
  AvailableAction | null,
  Partial<LocalExecutionProgress> | null,
  [status: string, action: string | null, label: string],
];

/**
 * Flags that a case doesn't name are false, so each case shows just what matters to it. A null
 * progress stays null and isn't turned into a set of false flags, as a row without local progress
 * is a case of its own.
 */
const describeRow = (...[status, action, progress]: Case) =>
  describeRoutineRowState(
    status,
    action,
    progress && {
      started: false,
      confirmedStart: false,
      pendingAnswers: false,
      conflict: false,
      ...progress,
    },
  );

// The order of precedence shows in the pairs: a conflict wins over pending answers in the label,
// but a requested correction keeps its own label despite a conflict.
test.each<Case>([
  ['PENDENTE', 'INICIAR', null, ['PENDENTE', 'INICIAR', 'Pendente — disponível offline']],
  [
    'PENDENTE',
    'INICIAR',
    { started: true },
    ['EM_ANDAMENTO', 'CONTINUAR', 'Em andamento — iniciada neste aparelho'],
  ],
  [
    'PENDENTE',
    'INICIAR',
    { started: true, pendingAnswers: true },
    ['EM_ANDAMENTO', 'CONTINUAR', 'Em andamento — sincronização pendente'],
  ],
  [
    'PENDENTE',
    'INICIAR',
    { started: true, confirmedStart: true },
    ['EM_ANDAMENTO', 'CONTINUAR', 'Em andamento'],
  ],
  [
    'EM_ANDAMENTO',
    'CONTINUAR',
    { conflict: true, pendingAnswers: true },
    ['EM_ANDAMENTO', 'CONTINUAR', 'Conflito — resposta local preservada'],
  ],
  [
    'CORRECAO_SOLICITADA',
    'CORRIGIR',
    { conflict: true },
    ['CORRECAO_SOLICITADA', 'CORRIGIR', 'Correção solicitada'],
  ],
])('shows an execution with status %s, action %s and the phone’s progress %j as %j', (...row) => {
  const [status, action, label] = row[3];
  expect(describeRow(...row)).toEqual({ status, action, label });
});

// The local state alone doesn't start a pending execution; `started` has to be set too. A
// cancelled one stays cancelled whatever the phone holds. Once the execution is finished on the
// phone, no action is left, and a status reported with the processed package replaces that of the
// row.
test.each<Case>([
  [
    'PENDENTE',
    'INICIAR',
    { localFirstState: 'EM_PREENCHIMENTO_LOCAL' },
    ['PENDENTE', 'INICIAR', 'Pendente — disponível offline'],
  ],
  [
    'PENDENTE',
    'INICIAR',
    { localFirstState: 'EM_PREENCHIMENTO_LOCAL', started: true },
    ['EM_ANDAMENTO', 'CONTINUAR', 'Em preenchimento local'],
  ],
  [
    'EM_ANDAMENTO',
    'CONTINUAR',
    { localFirstState: 'EM_PREENCHIMENTO_LOCAL' },
    ['EM_ANDAMENTO', 'CONTINUAR', 'Em andamento — disponível offline'],
  ],
  [
    'CANCELADA',
    'CONTINUAR',
    { localFirstState: 'EM_PREENCHIMENTO_LOCAL', started: true },
    ['CANCELADA', null, 'Cancelada'],
  ],
  [
    'PENDENTE',
    'INICIAR',
    { localFirstState: 'AGUARDANDO_SINCRONIZACAO', started: true },
    ['EM_ANDAMENTO', null, 'Finalizada no aparelho — aguardando envio'],
  ],
  [
    'EM_ANDAMENTO',
    'CONTINUAR',
    { localFirstState: 'PROCESSADA_SERVIDOR', localFirstServerStatus: 'AGUARDANDO_REVISAO' },
    ['AGUARDANDO_REVISAO', null, 'Pacote processado pelo servidor — consulte o Log da Execução'],
  ],
  [
    'PENDENTE',
    'INICIAR',
    { localFirstState: 'CONFIRMADA_SERVIDOR', started: true },
    ['PENDENTE', null, 'Finalização confirmada pelo servidor'],
  ],
])('shows an execution stored on the phone with status %s, action %s and progress %j as %j', (...row) => {
  const [status, action, label] = row[3];
  // `toEqual` tells null from undefined, so a row without an action must say null.
  expect(describeRow(...row)).toEqual({ status, action, label });
});
