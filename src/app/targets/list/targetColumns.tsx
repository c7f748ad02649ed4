import type { TARGET_LIST_COLUMN_KEYS } from '../../../client/records/portal';
import type { TargetRecord } from '../../../client/records/target';
import type { GridColumn } from '../../core/grid/columns/gridColumns';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { ClassificationChips } from '../../core/widgets/chips/ClassificationChips';
import { normalizeClassifications } from '../../core/widgets/chips/classifications';
import { activeStatusChip, activeStatusText } from '../activeStatus';
import { TargetResponsiblesSummary } from '../TargetResponsiblesSummary';
import { cityStateText, classificationNamesText, codeAndNameOrDash, textOrDash } from '../targetRecord';
import { displayedTargetResponsibles } from '../targetResponsibles';

type TargetColumnKey = (typeof TARGET_LIST_COLUMN_KEYS)[number];
interface TargetColumn extends GridColumn<TargetRecord> {
  key: TargetColumnKey;
}

/** Columns of earlier versions, which told two kinds of responsibles apart. */
export const FORMER_TARGET_COLUMNS = {
  responsavel_nome: 'responsaveis',
  responsavel_apoio_nome: 'responsaveis',
};

function responsiblesText(target: TargetRecord, words: PortalWords): string {
  const names = displayedTargetResponsibles(target).map((link) =>
    codeAndNameOrDash(link.codigo_identificacao, link.nome),
  );
  return names.join('; ') || `Sem ${words.responsibles}`;
}

/** A column that shows a member of the record as it is. */
function plain(key: TargetColumnKey & keyof TargetRecord, label: string, minWidth: number): TargetColumn {
  return { key, label, minWidth, text: (target) => textOrDash(target[key]) };
}

export function targetColumns(words: PortalWords): TargetColumn[] {
  return [
    { ...plain('codigo_externo', 'Código', 110), sortKey: 'codigo_externo' },
    { ...plain('nome', words.Target, 180), sortKey: 'nome' },
    {
      key: 'classificacoes',
      label: words.Classifications,
      minWidth: 160,
      text: classificationNamesText,
      cell: (target) => (
        <ClassificationChips classifications={normalizeClassifications(target)} compact adaptive />
      ),
    },
    {
      key: 'responsaveis',
      label: words.Responsibles,
      minWidth: 190,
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
    {
      key: 'ativo',
      label: 'Status',
      minWidth: 90,
      sortKey: 'ativo',
      text: (target) => activeStatusText(target.ativo),
      cell: (target) => activeStatusChip(target.ativo),
    },
    plain('cpf_cnpj', 'CPF/CNPJ', 130),
    plain('contato_nome', 'Contato', 140),
    plain('contato_telefone', 'Telefone', 130),
    plain('endereco', 'Endereço', 180),
    plain('numero', 'Número', 90),
    plain('bairro', 'Bairro', 130),
    plain('cidade', 'Cidade', 130),
    plain('estado', 'UF', 70),
    plain('cep', 'CEP', 110),
    plain('latitude', 'Latitude', 110),
    plain('longitude', 'Longitude', 110),
    plain('raio_tolerancia_metros', 'Raio de tolerância', 150),
    plain('descricao', 'Observações', 200),
  ];
}
