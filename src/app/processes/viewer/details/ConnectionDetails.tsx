/*
 * Builds the details of a selected connection: a summary, its two ends, the condition, the
 * assignee, the PDF option, the trigger and the alerts. The texts come from the connection record
 * itself, and the graph is searched only to offer a jump to a stage at either end. Optional data
 * follows one rule: an undefined value hides its section, whereas null or false is a known answer
 * and is shown. Choosing a stage here replaces the selection through `act`, which makes the panel
 * show that stage instead.
 */
import { Button, Chip, Stack, Typography } from '@mui/material';
import type { FlowConnection } from '../../../../form/records/processRecords';
import { phrase } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { getReturnConnectionColours } from '../../drawing/connectionColours';
import { actionLabel, assigneeRuleLabel, formatReturnConnectionNumber } from '../../drawing/flowLabels';
import { isUnauthorizedLoop } from '../view/flowIssues';
import { type End, formatStageTitle } from '../view/stageTexts';
import type { FlowView } from '../view/useFlowDiagram';
import { ConditionSection } from './ConditionSection';
import { AlertsSection, DetailsSection } from './DetailsSection';

export function ConnectionDetails({ view, connection }: { view: FlowView; connection: FlowConnection }) {
  const { words } = view;
  // `condicao` may be null and `anexar_pdf_origem` may be false, and both are still shown. Testing
  // the latter for truthiness would hide the "Não" answer.
  const { condicao, designado, anexar_pdf_origem, alertas } = connection;
  return (
    <>
      <ConnectionSummary view={view} connection={connection} />
      <DetailsSection title="RELACIONAMENTO DAS ETAPAS">
        <StageAtConnectionEnd view={view} connection={connection} end="origem" />
        <StageAtConnectionEnd view={view} connection={connection} end="destino" />
      </DetailsSection>
      <ConditionSection
        title="CONDIÇÃO DE DISPARO COMPLETA"
        condition={condicao}
        emptyText="Sempre executar (sem condição restritiva configurada)"
      />
      {designado && (
        <DetailsSection title={`DESIGNADO ${phrase('da nova', words.execution).toUpperCase()}`}>
          Regra: {assigneeRuleLabel(designado, words)}
          {designado.usuario_nome && (
            <>
              <br />
              Usuário: {designado.usuario_nome}
              {designado.usuario_codigo && ` (${designado.usuario_codigo})`}
            </>
          )}
        </DetailsSection>
      )}
      {anexar_pdf_origem !== undefined && (
        <DetailsSection title="PDF DA ORIGEM">
          Anexar PDF {phrase('da', words.execution)} anterior:{' '}
          <b>{anexar_pdf_origem ? 'Sim (ativo)' : 'Não'}</b>
        </DetailsSection>
      )}
      <DetailsSection title="QUANDO DISPARAR">{describeConnectionTrigger(connection, words)}</DetailsSection>
      <AlertsSection title="ALERTAS / INCONSISTÊNCIAS" alerts={alertas} />
    </>
  );
}

/**
 * A return comes first: when `retornar_tarefa_anterior` is set, the action label is used even if
 * `aguardar_convergencia` is set too. Otherwise the flag decides between waiting for all
 * executions and creating one as soon as this one finishes.
 */
function describeConnectionTrigger(connection: FlowConnection, words: PortalWords): string {
  if (connection.retornar_tarefa_anterior) return actionLabel(connection, words);
  return connection.aguardar_convergencia
    ? `Aguardar ${phrase('todas as', words.executions)}`
    : `Criar ao concluir ${phrase('esta', words.execution)}`;
}

function ConnectionSummary({ view, connection }: { view: FlowView; connection: FlowConnection }) {
  const { retornar_tarefa_anterior: isReturn, ativa } = connection;
  const isLoop = isUnauthorizedLoop(connection);
  // Lane 0 is the fallback for a connection without a return lane. Number and colours are worked
  // out in any case, but are used only in the chip for returns.
  const lane = view.geometry.returnLaneOf.get(connection.id) ?? 0;
  const { bg, color } = getReturnConnectionColours(lane, true);
  // Applies only when the connection isn't a return, because the return title takes precedence.
  // The error chip below doesn't depend on the title, so a return that is also an unauthorized
  // loop still shows it.
  const loopTitle = isLoop ? 'CICLO NÃO AUTORIZADO (ALERTA)' : 'CONEXÃO / AUTOMAÇÃO';
  return (
    <DetailsSection title={isReturn ? 'RETORNO OPERACIONAL' : loopTitle}>
      <Typography sx={{ fontWeight: 700 }}>{actionLabel(connection, view.words)}</Typography>
      <Stack direction="row" sx={{ flexWrap: 'wrap', gap: 0.75, mt: 1 }}>
        <Chip
          size="small"
          color={ativa ? 'success' : 'default'}
          label={ativa ? 'Ação Ativa' : 'Ação Inativa'}
        />
        {isReturn && (
          <Chip
            size="small"
            label={`[${formatReturnConnectionNumber(lane)}] Retorno Identificado`}
            sx={{ bgcolor: bg, color }}
          />
        )}
        {isLoop && <Chip size="small" color="error" label="Ciclo não autorizado" />}
      </Stack>
    </DetailsSection>
  );
}

interface StageAtConnectionEndProps {
  view: FlowView;
  connection: FlowConnection;
  end: End;
}

/**
 * One end of the connection, with a button that selects the stage there.
 */
function StageAtConnectionEnd({ view: { graph, act }, connection, end }: StageAtConnectionEndProps) {
  // `end` picks `origem_id` or `destino_id`. If the graph has no such stage, the title still
  // appears, since it is formatted from the connection, but there is nothing to select and the
  // button is omitted.
  const stage = graph.nos.find(({ id }) => id === connection[`${end}_id`]);
  return (
    <Stack direction="row" sx={{ alignItems: 'center', justifyContent: 'space-between', gap: 1 }}>
      <span>
        {end === 'origem' ? 'Origem' : 'Destino'}: <b>{formatStageTitle(connection, end)}</b>
      </span>
      {stage && (
        <Button
          size="small"
          sx={{ flexShrink: 0 }}
          onClick={() => act.select({ kind: 'stage', id: stage.id })}
        >
          Ver {end}
        </Button>
      )}
    </Stack>
  );
}
