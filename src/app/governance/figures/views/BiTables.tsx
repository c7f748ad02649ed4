import type { EvidenceFigures, TargetFigures, UserFigures } from '../../../../client/records/figures/views';
import { EXECUTION_STATUSES, getStatusLabel } from '../../../../form/statuses';
import { formatCellValue } from '../../../../text/cells';
import { inflect, phrase } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { formatNumber, formatPercentage, formatScore } from '../figureTexts';
import { NamedCell, numberColumn } from '../shown/FiguresTable';
import { BiTable } from './BiTable';
import type { useBiViews } from './useBiViews';

const joinNonEmpty = (parts: (string | null)[], separator = ' · ') => parts.filter(Boolean).join(separator);

const SCORE = numberColumn('Nota', 'nota_media', formatScore);
const COMPLETION = numberColumn('Conclusão', 'taxa_conclusao', formatPercentage);
const EVIDENCE = numberColumn('Evidências', 'evidencias_registradas', formatNumber);

interface BiTablesProps {
  views: Omit<ReturnType<typeof useBiViews>, 'summary'>;
  words: PortalWords;
}

/** Statistics by team, target, form, user and execution. The last table is meant for the full page width. */
export function BiTables({ views, words }: BiTablesProps) {
  const { Execution, Executions, Form } = words;
  const executions = numberColumn(Executions, 'execucoes_total', formatNumber);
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
              <NamedCell name={equipe_nome} details={caminho_hierarquico} />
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
        columns={[{ label: 'Alvo', cell: targetCell }, executions, EVIDENCE, SCORE]}
      />
      <BiTable
        title={`Indicadores por ${Form}`}
        subtitle={`Uso, cobertura e pontuação por ${Form}.`}
        query={views.forms}
        emptyText={`${phrase('Nenhuma', Form)} ${inflect('encontrada', Form)} para o filtro informado.`}
        columns={[
          { label: Form, cell: ({ formulario_nome }) => formulario_nome },
          executions,
          numberColumn('Alvos', 'alvos_executados', formatNumber),
          SCORE,
        ]}
      />
      <BiTable
        title="Produtividade por usuário"
        subtitle={`${Executions}, evidências e desempenho por usuário responsável.`}
        query={views.users}
        emptyText="Nenhum usuário encontrado para o filtro informado."
        columns={[{ label: 'Usuário', cell: userCell }, executions, EVIDENCE, COMPLETION]}
      />
      <BiTable
        title={`Evidências por registro de ${Execution}`}
        subtitle="Volume de evidências, vínculo com perguntas e última atualização."
        query={views.evidence}
        emptyText="Nenhuma evidência encontrada para os filtros selecionados."
        columns={[
          { label: Execution, cell: evidenceCell },
          numberColumn('Total', 'evidencias_total', formatNumber),
          numberColumn('Com pergunta', 'evidencias_com_pergunta', formatNumber),
          { label: 'Última evidência', cell: (row) => formatCellValue(latestDateOf(row), 'datetime') },
        ]}
      />
    </>
  );
}

function targetCell({ alvo_nome, alvo_codigo, alvo_cidade, alvo_estado }: TargetFigures) {
  const place = joinNonEmpty([alvo_cidade, alvo_estado], ' / ');
  return <NamedCell name={alvo_nome} details={joinNonEmpty([alvo_codigo, place]) || 'Alvo do Portal'} />;
}

function userCell({ usuario_nome, usuario_email, papel_portal, equipes_vinculadas }: UserFigures) {
  const details = joinNonEmpty([usuario_email, papel_portal, equipes_vinculadas]) || 'Usuário do Portal';
  return <NamedCell name={usuario_nome} details={details} />;
}

function evidenceCell(row: EvidenceFigures) {
  const { alvo_nome, execucao_status, formulario_nome, usuario_nome, equipe_nome } = row;
  const status = getStatusLabel(EXECUTION_STATUSES, execucao_status);
  const details = joinNonEmpty([status, formulario_nome, usuario_nome, equipe_nome, row.tipos_midia]);
  return <NamedCell name={alvo_nome} details={details} />;
}

const latestDateOf = (row: EvidenceFigures) =>
  row.ultima_evidencia_em ?? row.execucao_finalizada_em ?? row.execucao_iniciada_em ?? row.execucao_criada_em;
