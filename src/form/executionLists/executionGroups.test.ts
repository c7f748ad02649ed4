/*
 * Checks which status group a phone opens first, and how rows are gathered by assigned worker.
 * Both parts use small status groups built here, because the tested functions take finished
 * groups, or a callback that makes them, and don't sort rows into statuses themselves.
 */
import { expect, test } from 'vitest';
import { parse } from '../../text/data/schema';
import { type ListedExecution, listedExecution } from '../records/executionRecords';
import type { ListStatus } from './executionFilters';
import { groupExecutionsByAssignee, pickStatusGroupSelection, type StatusGroup } from './executionGroups';

const group = <Row>(status: ListStatus, items: Row[]): StatusGroup<Row> => ({
  status,
  title: status,
  color: 'info',
  items,
});

// The order of the groups decides, not that of the preferences, so EM_ANDAMENTO wins in the first
// case. A preferred status without rows is passed over for the first group that has some.
test.each<[ListStatus[], number, ListStatus[]]>([
  [['EM_ATRASO', 'EM_ANDAMENTO'], 0, ['EM_ANDAMENTO']],
  [['PENDENTE'], 0, ['EM_ANDAMENTO']],
  [['PENDENTE_ENVIO'], 1, ['PENDENTE_ENVIO']],
  [['PENDENTE_ENVIO'], 0, ['EM_ANDAMENTO']],
])('with preferred statuses %j and %i unsent executions, first shows %j', (preferred, queueCount, shown) => {
  const groups = [group('PENDENTE', []), group('EM_ANDAMENTO', [1]), group('EM_ATRASO', [1])];
  expect(pickStatusGroupSelection(groups, preferred, queueCount)).toEqual(shown);
});

test('first shows the unsent executions if the list contains no others', () => {
  expect(pickStatusGroupSelection([group('PENDENTE', [])], [], 2)).toEqual(['PENDENTE_ENVIO']);
  // Without rows or unsent executions there is nothing to select.
  expect(pickStatusGroupSelection([group('PENDENTE', [])], [])).toEqual([]);
});

test('groups executions by the id of the assigned user, or by the user’s name if there is no id', () => {
  const row = (status: string, usuario_id: string | null, designado_nome: string | null) =>
    parse(listedExecution, { id: 'x', status, usuario_id, designado_nome }) as ListedExecution;
  // A blank id counts as none, so `Zeca ` and `ZECA` share the key `nome:zeca` and show the first
  // spelling, trimmed. The two workers called Ana have different ids and stay apart.
  const rows = [
    row('PENDENTE', null, 'Zeca '),
    row('PENDENTE', null, null),
    row('EM_ANDAMENTO', 'u1', 'Ana'),
    row('PENDENTE', ' ', 'ZECA'),
    row('CANCELADA', 'u2', 'Bia'),
    row('PENDENTE', 'u0', 'ana'),
  ];
  // No group takes cancelled rows, so the total for u2 is 0 and that worker is left out.
  const groups = groupExecutionsByAssignee(rows, (items) =>
    (['PENDENTE', 'EM_ANDAMENTO'] as const).map((status) =>
      group(
        status,
        items.filter((item) => item.status === status),
      ),
    ),
  );
  expect(
    groups.map(({ key, designado_nome, totalCount, statusSummaries }) => [
      key,
      designado_nome,
      totalCount,
      statusSummaries.map(({ status }) => status),
    ]),
  ).toEqual([
    ['u0', 'ana', 1, ['PENDENTE']],
    ['u1', 'Ana', 1, ['EM_ANDAMENTO']],
    ['nome:sem designado', 'Sem designado', 1, ['PENDENTE']],
    ['nome:zeca', 'Zeca', 2, ['PENDENTE']],
  ]);
});
