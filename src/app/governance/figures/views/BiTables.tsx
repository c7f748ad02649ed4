/*
 * Lays out five BiTable sections, each fed by its own query from useBiStatistics, so one can still
 * be loading or have failed while the others show rows. Number columns come from
 * createNumberColumn, and most name cells pair a bold name with a line of details joined from
 * whatever parts the row has. The sections are returned in a fragment, which makes them direct
 * children of the parent's grid.
 */
import type { EvidenceFigures, TargetFigures, UserFigures } from '../../../../client/records/figures/views';
import { EXECUTION_STATUSES, getStatusLabel } from '../../../../form/statuses';
import { formatCellValue } from '../../../../text/cells';
import { inflect, phrase } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { formatNumber, formatPercentage, formatScore } from '../figureTexts';
import { createNumberColumn, NameAndDetailsCell } from '../shown/StatisticsTable';
import { BiTable } from './BiTable';
import type { useBiStatistics } from './useBiStatistics';

/**
 * Drops null and '' before joining, so no separator is left dangling: ['A1', null, 'B2'] gives 'A1
 * · B2', and a list without usable parts gives ''.
 */
const joinNonEmpty = (parts: (string | null)[], separator = ' · ') => parts.filter(Boolean).join(separator);

/**
 * These columns have fixed labels, so one instance serves several tables. Each fits any row type
 * that has the named figure, whatever its other fields are.
 */
const SCORE = createNumberColumn('Nota', 'nota_media', formatScore);
const COMPLETION = createNumberColumn('Conclusão', 'taxa_conclusao', formatPercentage);
const EVIDENCE = createNumberColumn('Evidências', 'evidencias_registradas', formatNumber);

interface BiTablesProps {
  /**
   * The summary is left out because it is a single record that the screen shows as cards, not a
   * list of rows.
   */
  views: Omit<ReturnType<typeof useBiStatistics>, 'summary'>;
  words: PortalWords;
}

/** Statistics by team, target, form, user and execution. The last table is meant for the full page width. */
export function BiTables({ views, words }: BiTablesProps) {
  const { Execution, Executions, Form } = words;
  // Built during rendering because its label depends on the Portal's words. StatisticsTable uses
  // labels as React keys, so this word must differ from the other labels in the same table.
  const executions = createNumberColumn(Executions, 'execucoes_total', formatNumber);
  return (
    <>
      <BiTable
        title="Indicadores por equipe"
        subtitle="Volume, conclusão e nota por equipe operacional."
        query={views.teams}
        emptyText="Nenhuma equipe encontrada para o filtro informado."
        columns={[
          {
            label: 'Equipe',
            cell: ({ equipe_nome, caminho_hierarquico }) => (
              <NameAndDetailsCell name={equipe_nome} details={caminho_hierarquico} />
            ),
          },
          executions,
          COMPLETION,
          SCORE,
        ]}
      />
      <BiTable
        title="Indicadores por Alvo"
        subtitle={`${Executions}, evidências e desempenho por Alvo.`}
        query={views.targets}
        emptyText="Nenhum Alvo encontrado para o filtro informado."
        columns={[{ label: 'Alvo', cell: renderTargetNameCell }, executions, EVIDENCE, SCORE]}
      />
      <BiTable
        title={`Indicadores por ${Form}`}
        subtitle={`Uso, cobertura e pontuação por ${Form}.`}
        query={views.forms}
        emptyText={`${phrase('Nenhuma', Form)} ${inflect('encontrada', Form)} para o filtro informado.`}
        columns={[
          { label: Form, cell: ({ formulario_nome }) => formulario_nome },
          executions,
          createNumberColumn('Alvos', 'alvos_executados', formatNumber),
          SCORE,
        ]}
      />
      <BiTable
        title="Produtividade por usuário"
        subtitle={`${Executions}, evidências e desempenho por usuário responsável.`}
        query={views.users}
        emptyText="Nenhum usuário encontrado para o filtro informado."
        columns={[{ label: 'Usuário', cell: renderUserNameCell }, executions, EVIDENCE, COMPLETION]}
      />
      <BiTable
        title={`Evidências por registro de ${Execution}`}
        subtitle="Volume de evidências, vínculo com perguntas e última atualização."
        query={views.evidence}
        emptyText="Nenhuma evidência encontrada para os filtros selecionados."
        columns={[
          { label: Execution, cell: renderEvidenceNameCell },
          createNumberColumn('Total', 'evidencias_total', formatNumber),
          createNumberColumn('Com pergunta', 'evidencias_com_pergunta', formatNumber),
          {
            label: 'Última evidência',
            cell: (row) => formatCellValue(latestEvidenceDateOf(row), 'datetime'),
          },
        ]}
      />
    </>
  );
}

function renderTargetNameCell({ alvo_nome, alvo_codigo, alvo_cidade, alvo_estado }: TargetFigures) {
  // City and state are joined first, with their own separator. A code 'A1' with only the state
  // 'SP' gives 'A1 · SP'; if both are absent, place is '' and the outer join drops it. The fixed
  // text appears only when the code is absent too.
  const place = joinNonEmpty([alvo_cidade, alvo_estado], ' / ');
  return (
    <NameAndDetailsCell name={alvo_nome} details={joinNonEmpty([alvo_codigo, place]) || 'Alvo do Portal'} />
  );
}

function renderUserNameCell({ usuario_nome, usuario_email, papel_portal, equipes_vinculadas }: UserFigures) {
  // The fallback works because joining no parts gives '', which is falsy; a single part is enough
  // to replace it.
  const details = joinNonEmpty([usuario_email, papel_portal, equipes_vinculadas]) || 'Usuário do Portal';
  return <NameAndDetailsCell name={usuario_nome} details={details} />;
}

function renderEvidenceNameCell(row: EvidenceFigures) {
  const { alvo_nome, execucao_status, formulario_nome, usuario_nome, equipe_nome } = row;
  // The raw status is turned into its label before joining. There is no fallback text here, so the
  // details line can be empty if no part has a value.
  const status = getStatusLabel(EXECUTION_STATUSES, execucao_status);
  const details = joinNonEmpty([status, formulario_nome, usuario_nome, equipe_nome, row.tipos_midia]);
  return <NameAndDetailsCell name={alvo_nome} details={details} />;
}

/**
 * Takes the first date present, from the latest evidence back to the execution's end, start and
 * creation. With no evidence and no end, a started execution shows its start. Only null and
 * undefined are passed over, not ''.
 */
const latestEvidenceDateOf = (row: EvidenceFigures) =>
  row.ultima_evidencia_em ?? row.execucao_finalizada_em ?? row.execucao_iniciada_em ?? row.execucao_criada_em;
