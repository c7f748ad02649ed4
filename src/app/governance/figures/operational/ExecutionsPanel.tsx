import type { ExecutionFigures } from '../../../../client/records/figures/operational';
import { formatCellValue } from '../../../../text/cells';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { StatusChip } from '../../../core/widgets/chips/StatusChip';
import { formatScore } from '../figureTexts';
import { FiguresPanel } from '../shown/FiguresPanel';
import { FiguresTable, NamedCell, numberColumn } from '../shown/FiguresTable';
import { NO_ROWS_TEXTS } from './operationalFilters';
import type { OperationalFigures } from './useOperationalFigures';

interface ExecutionsPanelProps {
  title: string;
  subtitle: string;
  summary: OperationalFigures['summary'];
  rows: ExecutionFigures[] | undefined;
  isHighlighted?: boolean;
  words: PortalWords;
}

export function ExecutionsPanel(props: ExecutionsPanelProps) {
  const { title, subtitle, summary, rows = [], isHighlighted = false, words } = props;
  return (
    <FiguresPanel title={title} subtitle={subtitle} color={isHighlighted ? 'warning' : 'primary'}>
      <FiguresTable
        stacks
        query={summary}
        loadingText={`Carregando ${words.executions}...`}
        rows={rows}
        empty={NO_ROWS_TEXTS}
        columns={[
          {
            label: words.Execution,
            cell: ({ label, formulario, executor, equipe }) => (
              <NamedCell
                name={label}
                details={[formulario || words.Form, executor || 'Executor', equipe || 'Equipe'].join(' · ')}
              />
            ),
          },
          { label: 'Status', cell: ({ status }) => <StatusChip value={status} inFull /> },
          numberColumn('Nota', 'nota_media', formatScore),
          {
            label: 'Atualização',
            cell: ({ finalizado_em, iniciado_em, created_at }) =>
              formatCellValue(finalizado_em ?? iniciado_em ?? created_at, 'datetime'),
          },
        ]}
      />
    </FiguresPanel>
  );
}
