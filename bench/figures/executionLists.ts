/** Time to filter, sort or group a list of thousands of executions after a tap; a frame has 16 ms. */
import { groupByDay } from '../../src/form/executionLists/dayGroups';
import { type ExecutionListFilters, filterExecutions } from '../../src/form/executionLists/executionFilters';
import { groupExecutionsByAssignee, type StatusGroup } from '../../src/form/executionLists/executionGroups';
import { sortExecutionsBySchedule } from '../../src/form/executionLists/executionOrder';
import { searchExecutionRows } from '../../src/form/executionLists/executionSearch';
import type { ListedExecution } from '../../src/form/records/executionRecords';
import { measureRounds, median } from '../timing';

const ROWS = 5_000;
const STATUSES = ['PENDENTE', 'EM_ANDAMENTO', 'CORRECAO_SOLICITADA'] as const;

/** Sample rows in none of the orders they are sorted to; neighbours differ in every column. */
const rows = Array.from({ length: ROWS }, (_, index): ListedExecution => {
  // 7919 is a prime that doesn't divide `ROWS`, so `spread` takes each value from 0 to 4,999 once
  // and the ids stay unique. Rows 0, 1 and 2 get 0, 2919 and 838.
  const spread = (index * 7919) % ROWS;
  // Days run from 60 before today to 59 after it, in UTC. That makes 120 different days with 41 or
  // 42 rows each, some past and some to come.
  const day = new Date(Date.now() + ((spread % 120) - 60) * 86_400_000).toISOString().slice(0, 10);
  return {
    id: `execucao-${spread}`,
    numero_execucao: spread + 1,
    status: STATUSES[spread % 3] ?? 'PENDENTE',
    created_at: new Date(spread * 1e7).toISOString(),
    data_programada_data: day,
    data_programada_hora: null,
    data_programada: `${day}T03:00:00.000Z`,
    formulario_id: `formulario-${spread % 12}`,
    formulario_nome: `Vistoria de segurança ${spread % 12}`,
    alvo_id: `alvo-${spread % 900}`,
    alvo_nome: `Loja São José ${spread % 900}`,
    alvo_codigo_externo: `L${spread % 900}`,
    usuario_id: `usuario-${spread % 40}`,
    designado_nome: `João da Silva ${spread % 40}`,
  };
});

/**
 * The range of dates spans all rows, so that it costs a comparison but removes none. The targets
 * are those of the first 800 rows, repeats included, to make a long list to look up. No row
 * carries `EM_ATRASO` as its status; the rows have only those in `STATUSES`.
 */
const filters: ExecutionListFilters = {
  executionNumber: '',
  scheduledFrom: '2000-01-01',
  scheduledTo: '2100-01-01',
  targetIds: rows.slice(0, 800).map((row) => row.alvo_id),
  formIds: [],
  designatedIds: [],
  statuses: ['EM_ATRASO', 'EM_ANDAMENTO'],
};

/**
 * Goes through the items once per status, and a status without rows still gets a group, with empty
 * `items`.
 */
function groupByStatus(items: ListedExecution[]): StatusGroup<ListedExecution>[] {
  return STATUSES.map((status) => ({
    status,
    title: status,
    color: 'info',
    items: items.filter((row) => row.status === status),
  }));
}

/**
 * All subjects read the same `rows`, so none may reorder it: a sort in place would hand sorted
 * input to its own next round and to the subjects after it. The search text occurs in the
 * assignee's name of 125 rows, those whose `spread` leaves 39 when divided by 40.
 */
const subjects: [name: string, work: () => unknown][] = [
  ['Filter', () => filterExecutions(rows, filters)],
  ['Search', () => rows.filter(searchExecutionRows('silva 39'))],
  ['Sort by date', () => sortExecutionsBySchedule(rows, 'PRAZO_ASC')],
  ['Sort by target', () => sortExecutionsBySchedule(rows, 'ALVO')],
  ['Group by day', () => groupByDay(rows, (row) => row.data_programada_data)],
  ['Group by person and status', () => groupExecutionsByAssignee(rows, groupByStatus)],
];

export async function run() {
  const measured = [];
  for (const [name, work] of subjects) {
    // The median of 21 rounds isn't moved by a slow first round or a few interruptions.
    const time = median(await measureRounds(21, work));
    measured.push({ name: `${name}, ${ROWS} executions`, value: `${time.toFixed(1)} ms` });
  }
  return measured;
}
