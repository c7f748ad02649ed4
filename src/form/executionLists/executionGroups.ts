/** Groups rows by status, and by the worker to whom they are assigned. */
import { ROUTINE_TEXT_COLLATOR } from '../../text/collation';
import type { ListedExecution } from '../records/executionRecords';
import type { StatusColor } from '../statuses';
import { type ListStatus, PENDING_SEND_STATUS } from './executionFilters';

export interface StatusGroup<Row> {
  status: ListStatus;
  title: string;
  color: StatusColor;
  phoneColor?: StatusColor;
  items: Row[];
}

export function nonEmptyStatusGroups<Group extends StatusGroup<unknown>>(groups: Group[]): Group[] {
  return groups.filter((group) => group.items.length > 0);
}

/**
 * Returns the status that a phone shows first: that of the first group with rows that is in `preferred`, otherwise that
 * of the first group with rows. Executions that wait to be sent count as the last group.
 */
export function pickStatusGroupSelection(
  groups: StatusGroup<unknown>[],
  preferred: ListStatus[],
  queueCount = 0,
): ListStatus[] {
  const candidates = nonEmptyStatusGroups(groups).map((group) => group.status);
  if (queueCount > 0) candidates.push(PENDING_SEND_STATUS);
  const chosen = candidates.find((status) => preferred.includes(status)) ?? candidates[0];
  return chosen ? [chosen] : [];
}

export interface AssigneeGroup<Group> {
  key: string;
  usuario_id: string | null;
  designado_nome: string;
  totalCount: number;
  statusSummaries: { status: ListStatus; title: string; color: StatusColor; count: number }[];
  statusGroups: Group[];
}

/** Workers without a user id are identified by name. */
export function assigneeGroupKey(row: Pick<ListedExecution, 'usuario_id' | 'designado_nome'>) {
  const usuario_id = row.usuario_id.trim() || null;
  const designado_nome = row.designado_nome.trim() || 'Sem designado';
  return {
    key: usuario_id ?? `nome:${designado_nome.toLocaleLowerCase('pt-BR')}`,
    usuario_id,
    designado_nome,
  };
}

export function groupExecutionsByAssignee<Row extends ListedExecution, Group extends StatusGroup<Row>>(
  rows: Row[],
  groupByStatus: (rows: Row[]) => Group[],
): AssigneeGroup<Group>[] {
  const assignees = new Map<string, ReturnType<typeof assigneeGroupKey> & { rows: Row[] }>();
  for (const row of rows) {
    const assignee = assigneeGroupKey(row);
    const known = assignees.get(assignee.key);
    if (known) known.rows.push(row);
    else assignees.set(assignee.key, { ...assignee, rows: [row] });
  }
  return Array.from(assignees.values(), ({ rows: ownRows, ...assignee }) => {
    const statusGroups = nonEmptyStatusGroups(groupByStatus(ownRows));
    const statusSummaries = statusGroups.map(({ status, title, color, items }) => ({
      status,
      title,
      color,
      count: items.length,
    }));
    const totalCount = statusSummaries.reduce((sum, { count }) => sum + count, 0);
    return { ...assignee, totalCount, statusSummaries, statusGroups };
  })
    .filter(({ totalCount }) => totalCount > 0)
    .sort(
      (a, b) =>
        ROUTINE_TEXT_COLLATOR.compare(a.designado_nome, b.designado_nome) ||
        ROUTINE_TEXT_COLLATOR.compare(a.key, b.key),
    );
}
