/*
 * Defines the columns of the target table, with their labels partly taken from the portal's
 * vocabulary. Classifications and responsible users have two forms side by side: a component for
 * the cell and a plain text made from the same target. `useTargetList` hands the definitions to
 * the grid, and the visible ones to the export.
 */
import type { TargetListColumnKey } from '../../../client/records/portal';
import type { TargetRecord, TargetSortKey } from '../../../client/records/target';
import { codeAndNameOrDash } from '../../../text/cells';
import { createTextColumn, type GridColumn } from '../../core/grid/columns/gridColumns';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { activeStatusColumn } from '../../core/widgets/chips/activeStatus';
import { ClassificationChips } from '../../core/widgets/chips/ClassificationChips';
import { TargetResponsiblesSummary } from '../TargetResponsiblesSummary';
import { cityStateText, classificationNamesText } from '../targetRecord';
import { displayedTargetResponsibles } from '../targetResponsibles';

/**
 * Narrows `key`, so that a column whose key is not a `TargetListColumnKey` doesn't compile.
 */
interface TargetColumn extends GridColumn<TargetRecord, TargetSortKey> {
  key: TargetListColumnKey;
}

/** Renamed columns in stored preferences, as earlier versions had one column per kind of responsible user. */
export const FORMER_TARGET_COLUMNS = {
  responsavel_nome: 'responsaveis',
  responsavel_apoio_nome: 'responsaveis',
};

/**
 * Two responsible users give their codes and names joined by '; '. With nobody to display, `join`
 * returns '', which is falsy, so the text says that there are none.
 */
function responsiblesText(target: TargetRecord, words: PortalWords): string {
  const names = displayedTargetResponsibles(target).map((link) =>
    codeAndNameOrDash(link.codigo_identificacao, link.nome),
  );
  return names.join('; ') || `Sem ${words.responsibles}`;
}

/**
 * A `sortKey` is set here for code, name, city with state, and status. `cidade_estado` exists
 * beside the separate `cidade` and `estado`, so users can select the combined column, the single
 * ones, or both.
 */
export function targetColumns(words: PortalWords): TargetColumn[] {
  return [
    { ...createTextColumn('codigo_externo', 'Código', 110), sortKey: 'codigo_externo' },
    { ...createTextColumn('nome', words.Target, 180), sortKey: 'nome' },
    {
      key: 'classificacoes',
      label: words.Classifications,
      minWidth: 160,
      text: classificationNamesText,
      cell: ({ classificacoes }) => <ClassificationChips classifications={classificacoes} compact adaptive />,
    },
    {
      key: 'responsaveis',
      label: words.Responsibles,
      minWidth: 190,
      // Needs `words` besides the target, hence the closure. `classificationNamesText` gets by
      // with the target and is passed directly.
      text: (target) => responsiblesText(target, words),
      cell: (target) => <TargetResponsiblesSummary target={target} words={words} />,
    },
    {
      key: 'cidade_estado',
      label: 'Cidade/UF',
      minWidth: 120,
      sortKey: 'cidade_estado',
      text: cityStateText,
    },
    { ...activeStatusColumn(90), sortKey: 'ativo' },
    createTextColumn('cpf_cnpj', 'CPF/CNPJ', 130),
    createTextColumn('contato_nome', 'Contato', 140),
    createTextColumn('contato_telefone', 'Telefone', 130),
    createTextColumn('endereco', 'Endereço', 180),
    createTextColumn('numero', 'Número', 90),
    createTextColumn('bairro', 'Bairro', 130),
    createTextColumn('cidade', 'Cidade', 130),
    createTextColumn('estado', 'UF', 70),
    createTextColumn('cep', 'CEP', 110),
    createTextColumn('latitude', 'Latitude', 110),
    createTextColumn('longitude', 'Longitude', 110),
    createTextColumn('raio_tolerancia_metros', 'Raio de tolerância', 150),
    createTextColumn('descricao', 'Observações', 200),
  ];
}
