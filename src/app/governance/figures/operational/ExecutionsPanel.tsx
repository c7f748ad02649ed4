import type { ExecutionFigures } from '../../../../client/records/figures/operational';
import { formatCellValue } from '../../../../text/cells';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { StatusChip } from '../../../core/widgets/chips/StatusChip';
import { scoreText } from '../figureTexts';
import { FiguresPanel } from '../shown/FiguresPanel';
import { FiguresTable, figureColumn, NamedCell } from '../shown/FiguresTable';
import { NOTHING_FOUND } from './operationalFilters';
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
        empty={NOTHING_FOUND}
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
          figureColumn('Nota', 'nota_media', scoreText),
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
