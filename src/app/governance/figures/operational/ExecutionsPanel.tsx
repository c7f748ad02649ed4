/*
 * Shows a list of executions as a table inside a titled panel. The caller chooses the rows, while
 * the summary query they come from is passed separately for the table, so several panels can show
 * different lists from one request.
 */
import type { ExecutionFigures } from '../../../../client/records/figures/operational';
import { formatCellValue } from '../../../../text/cells';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { StatusChip } from '../../../core/widgets/chips/StatusChip';
import { formatScore } from '../figureTexts';
import { StatisticsPanel } from '../shown/StatisticsPanel';
import { createNumberColumn, NameAndDetailsCell, StatisticsTable } from '../shown/StatisticsTable';
import { NO_ROWS_TEXTS } from './operationalFilters';
import type { OperationalStatistics } from './useOperationalStatistics';

interface ExecutionsPanelProps {
  title: string;
  subtitle: string;
  summary: OperationalStatistics['summary'];
  /**
   * Undefined while the summary has no data; the component then uses an empty list.
   */
  rows: ExecutionFigures[] | undefined;
  isHighlighted?: boolean;
  words: PortalWords;
}

export function ExecutionsPanel(props: ExecutionsPanelProps) {
  const { title, subtitle, summary, rows = [], isHighlighted = false, words } = props;
  return (
    <StatisticsPanel title={title} subtitle={subtitle} color={isHighlighted ? 'warning' : 'primary'}>
      <StatisticsTable
        stacks
        query={summary}
        loadingText={`Carregando ${words.executions}...`}
        rows={rows}
        empty={NO_ROWS_TEXTS}
        columns={[
          {
            label: words.Execution,
            // The || operator replaces empty strings as well as null, so the details always have
            // three parts, such as "Form · Executor · Equipe".
            cell: ({ label, formulario, executor, equipe }) => (
              <NameAndDetailsCell
                name={label}
                details={[formulario || words.Form, executor || 'Executor', equipe || 'Equipe'].join(' · ')}
              />
            ),
          },
          { label: 'Status', cell: ({ status }) => <StatusChip value={status} inFull /> },
          createNumberColumn('Nota', 'nota_media', formatScore),
          {
            label: 'Atualização',
            // Takes the latest stage reached: finished, else started, else created. An execution
            // started at 10:00 and created at 09:00, but not finished, shows 10:00.
            cell: ({ finalizado_em, iniciado_em, created_at }) =>
              formatCellValue(finalizado_em ?? iniciado_em ?? created_at, 'datetime'),
          },
        ]}
      />
    </StatisticsPanel>
  );
}
