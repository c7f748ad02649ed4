/*
 * Builds the details of a selected stage by filtering the whole graph for connections and target
 * actions that touch it. Returns come ready-made from the geometry, while alerts and problem marks
 * come from the view's issues. One helper turns each list of connections into cards, telling them
 * which end the stage is on and whether they belong to the list of returns. The button for the
 * path flips a setting owned by the caller, and doesn't change the lists shown here.
 */
import { Button, Chip, Stack, Typography } from '@mui/material';
import type { FlowConnection, FlowStage } from '../../../../form/records/processRecords';
import { inflect, phrase } from '../../../../text/words/agreement';
import { targetActionLabel } from '../../drawing/flowLabels';
import { formatAutomationStatus } from '../formatAutomationStatus';
import type { ChangeSettings, FlowSettings } from '../view/flowSettings';
import type { FlowView } from '../view/useFlowDiagram';
import { ConnectionCard } from './ConnectionCard';
import { AlertsSection, DetailsSection } from './DetailsSection';

interface StageDetailsProps {
  view: FlowView;
  stage: FlowStage;
  settings: FlowSettings;
  change: ChangeSettings;
}

export function StageDetails({ view, stage, settings: { isWholePath }, change }: StageDetailsProps) {
  const { graph, words, geometry, issues } = view;
  const { id } = stage;
  // Undefined for a stage without returns, which drops the whole section instead of showing a zero
  // count.
  const returns = geometry.returnsOf.get(id);
  // Keeps the connections that start here, whatever their type. One that starts and ends at this
  // stage is in both `outgoing` and `incoming`, and is counted in each heading.
  const outgoing = graph.arestas.filter(({ origem_id }) => origem_id === id);
  const incoming = graph.arestas.filter(({ destino_id }) => destino_id === id);
  // Target actions have only their origin compared, as they belong to the stage that triggers
  // them.
  const targetActions = graph.acoes_alvo.filter(({ origem_id }) => origem_id === id);
  // Each call returns its own array, so the connection id is enough as a key even when the same
  // connection also appears in another list. `isReturn` must be passed for the list of returns, or
  // the cards would lose their lane number and colours. The direction matters just as much: with
  // the wrong value a card would describe the selected stage itself instead of the one at the
  // other end.
  const cards = (connections: readonly FlowConnection[], isOutgoing: boolean, isReturn = false) =>
    connections.map((connection) => (
      <ConnectionCard key={connection.id} {...{ view, connection, isOutgoing, isReturn }} />
    ));
  return (
    <>
      <StageSummary view={view} stage={stage} />
      <AlertsSection title="ALERTAS DESTA ETAPA" alerts={issues.alertsByStage.get(id) ?? []} />
      {returns && (
        <DetailsSection
          title={`RETORNOS OPERACIONAIS DESTA ETAPA (${returns.outgoing.length + returns.incoming.length})`}
        >
          {cards(returns.outgoing, true, true)}
          {cards(returns.incoming, false, true)}
        </DetailsSection>
      )}
      <DetailsSection
        title="EXPLORAR CAMINHO"
        action={
          <Button
            id="btn-drawer-modo-causal"
            size="small"
            variant={isWholePath ? 'contained' : 'outlined'}
            onClick={() => change({ isWholePath: !isWholePath })}
          >
            {isWholePath ? 'Caminho completo' : 'Etapas conectadas'}
          </Button>
        }
      >
        <Typography variant="body2" sx={{ mb: 1, fontWeight: 700 }}>
          CONEXÕES DE SAÍDA ({outgoing.length})
        </Typography>
        {outgoing.length > 0 ? cards(outgoing, true) : 'Nenhuma conexão de saída (etapa final do processo)'}
        <Typography variant="body2" sx={{ mt: 2, mb: 1, fontWeight: 700 }}>
          CONEXÕES DE ENTRADA ({incoming.length})
        </Typography>
        {incoming.length > 0
          ? cards(incoming, false)
          : 'Nenhuma conexão de entrada (etapa inicial / início do processo)'}
      </DetailsSection>
      {targetActions.length > 0 && (
        <DetailsSection
          title={`AÇÕES CONFIGURADAS ${phrase('na', words.target).toUpperCase()} (${targetActions.length})`}
        >
          {targetActions.map((action) => (
            <div key={action.id}>
              <b>{targetActionLabel(action, words)}</b>
              {action.classificacao && (
                <>
                  <br />
                  {words.Classification}: {action.classificacao.nome}
                </>
              )}
            </div>
          ))}
        </DetailsSection>
      )}
      <DetailsSection title="AUTOMAÇÃO DE CONCLUSÃO">
        {stage.automacao_ativa !== undefined && (
          <>
            Status: {formatAutomationStatus(stage)}
            <br />
          </>
        )}
        Total de conexões de saída: {stage.total_acoes}
        <br />• Criação de {words.executions}: {stage.total_acoes_criar_execucao}
        <br />• Ações {phrase('na', words.target)}: {stage.total_acoes_alvo}
      </DetailsSection>
    </>
  );
}

/**
 * Name and state chips of the stage. The words for the form and the review vary with the portal,
 * so the adjectives beside them are inflected to agree.
 */
function StageSummary({ view: { words, issues }, stage }: Pick<StageDetailsProps, 'view' | 'stage'>) {
  // `nivel` counts from zero and is shown from one: level 0 reads "Etapa 1" and level 2 reads
  // "Etapa 3".
  const { nome, codigo, ativo, nivel, is_selecionado, is_raiz, exige_revisao_superior } = stage;
  // Only an 'error' mark counts, so a stage with a mere warning gets no chip here. For a marked
  // stage, `ativo` then picks the text: "Inconsistência" if it is active, "Destino Inativo" if
  // not.
  const isBroken = issues.marks.get(stage.id) === 'error';
  return (
    <DetailsSection title="ETAPA SELECIONADA">
      <Typography sx={{ fontWeight: 700 }}>{nome}</Typography>
      {codigo && <Typography variant="body2">Código: {codigo}</Typography>}
      <Stack direction="row" sx={{ flexWrap: 'wrap', gap: 0.75, mt: 1 }}>
        <Chip
          size="small"
          color={ativo ? 'success' : 'default'}
          label={`${words.Form} ${inflect(ativo ? 'ativa' : 'inativa', words.form)}`}
        />
        <Chip size="small" label={`Etapa ${nivel + 1}`} />
        {is_selecionado && <Chip size="small" color="primary" label={`${words.Form} atual`} />}
        {is_raiz && <Chip size="small" variant="outlined" label="Início do processo" />}
        {isBroken && <Chip size="small" color="error" label={ativo ? 'Inconsistência' : 'Destino Inativo'} />}
        {exige_revisao_superior && (
          <Chip
            size="small"
            variant="outlined"
            label={`${words.Review} ${inflect('configurada', words.review)}`}
          />
        )}
      </Stack>
    </DetailsSection>
  );
}
