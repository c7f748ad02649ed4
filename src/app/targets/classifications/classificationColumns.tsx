/*
 * Describes the columns of the classification list in the Portal's own words. Each has a plain
 * text, and the name also has a cell that draws it as a chip.
 */
import type { ClassificationRecord } from '../../../client/records/target';
import { textOrDash } from '../../../text/cells';
import { inflect } from '../../../text/words/agreement';
import type { GridColumn } from '../../core/grid/columns/gridColumns';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { activeStatusColumn } from '../../core/widgets/chips/activeStatus';
import { ClassificationChips } from '../../core/widgets/chips/ClassificationChips';

/**
 * Keys must match those of the columns below.
 */
export const DEFAULT_CLASSIFICATION_COLUMNS = ['nome', 'alvos_ativos', 'alvos_inativos', 'ativo'];

/**
 * Headings agree in gender with the Portal's word for targets, through `inflect`.
 */
export function classificationColumnsFor(words: PortalWords): GridColumn<ClassificationRecord>[] {
  // Only exactly one takes the singular, so zero reads "0 alvos" with the usual words.
  const countText = (count: number) => `${count} ${count === 1 ? words.target : words.targets}`;
  return [
    {
      key: 'nome',
      label: words.Classification,
      minWidth: 240,
      text: (row) => textOrDash(row.nome),
      cell: (row) => <ClassificationChips classifications={[row]} />,
    },
    {
      key: 'alvos_ativos',
      label: `${words.Targets} ${inflect('ativas', words.Target)}`,
      minWidth: 140,
      text: (row) => countText(row.alvos_ativos),
    },
    {
      key: 'alvos_inativos',
      label: `${words.Targets} ${inflect('inativas', words.Target)}`,
      minWidth: 140,
      text: (row) => countText(row.alvos_inativos),
    },
    activeStatusColumn(110),
  ];
}
