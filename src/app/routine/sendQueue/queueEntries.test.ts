import { expect, test } from 'vitest';
import type { LocalFirstState } from '../../../form/localFirstState';
import type { OfflineCreatedExecution } from '../../../offline/creation/creationRecords';
import type { LocalQueueEntry } from '../data/routineRows';
import { isDiscardable, queueEntries, unexplainedConflicts } from './queueEntries';

function entry(id: string, state: LocalFirstState, conflictCode?: string): LocalQueueEntry {
  const execution = { id, numero_execucao: '12', formulario_nome: 'Abertura', alvo_nome: 'Loja 1' };
  return { id, state, conflictCode, workItem: null, execution };
}

const created = (localId: string, syncState: string, localStatus = 'FINALIZADA_LOCALMENTE') =>
  ({ localId, syncState, localStatus, numeroExecucao: null, executor_id: 'ana' }) as OfflineCreatedExecution;

test('everything that the server has not settled is listed once, in the order of sending', () => {
  const entries = queueEntries(
    {
      waiting: [
        entry('sending', 'SINCRONIZANDO'),
        entry('sent', 'PROCESSADA_SERVIDOR'),
        entry('both', 'CONFLITO'),
      ],
      retained: [entry('both', 'CONFLITO'), entry('removed', 'CONFLITO', 'WORK_PACKAGE_ASSIGNMENT_REMOVED')],
      created: [
        created('new', 'CREATED_LOCAL'),
        created('unfinished', 'CREATED_LOCAL', 'EM_ANDAMENTO'),
        created('arrived', 'SYNCED'),
        created('conflict', 'CONFLICT'),
        created('error', 'ERROR'),
      ],
    },
    'joao',
  );
  expect(entries.map(({ id, state, sequence }) => [id, state, sequence])).toEqual([
    ['sending', 'SINCRONIZANDO', undefined],
    ['both', 'CONFLITO', undefined],
    ['removed', 'CONFLITO', undefined],
    ['new', 'FINALIZADA_LOCALMENTE', 4],
    ['conflict', 'CONFLITO', 5],
    ['error', 'ERRO_RECUPERAVEL', 6],
  ]);
  expect(entries.filter(isDiscardable).map(({ id }) => id)).toEqual(['conflict', 'error']);
  expect(unexplainedConflicts(entries)).toEqual(['removed']);
});

test.each([
  ['CONFLITO', 'LOCALFIRST_EXECUTION_CANCELLED', true],
  ['CONFLITO', 'WORK_PACKAGE_STATUS_CHANGED', false],
  ['CONFLITO', undefined, false],
  ['ERRO_RECUPERAVEL', undefined, false],
] as const)('work in the state %s (%s) may be given up: %s', (state, code, expected) => {
  expect(isDiscardable(entry('one', state, code))).toBe(expected);
});
