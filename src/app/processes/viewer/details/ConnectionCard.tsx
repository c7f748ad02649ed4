/*
 * Shows one connection as seen from the selected stage, so every label, code and name describes
 * the stage at the far end. The same card serves two lists: among the returns it carries the
 * lane's number and colours, and elsewhere it shows plain chips for its behaviour. Hovering goes
 * through the shared `hoveredId`, so the card is highlighted whenever that id is set to its
 * connection. The buttons change the selection to the connection or to the other stage.
 */
import { Box, Button, Chip, Stack, Typography } from '@mui/material';
import type { FlowCondition, FlowConnection } from '../../../../form/records/processRecords';
import { getReturnConnectionColours } from '../../drawing/connectionColours';
import { formatReturnConnectionNumber } from '../../drawing/flowLabels';
import { getConnectionHoverHandlers } from '../canvas/getConnectionHoverHandlers';
import { isUnauthorizedLoop } from '../view/flowIssues';
import type { FlowView } from '../view/useFlowDiagram';

interface ConnectionCardProps {
  view: FlowView;
  connection: FlowConnection;
  /** Whether the connection starts at the selected stage. */
  isOutgoing: boolean;
  /** Whether the card is in the list of returns, where it has the colour and number of the line. */
  isReturn: boolean;
}

/** A connection of the selected stage, with the stage at its other end. */
export function ConnectionCard({ view, connection, isOutgoing, isReturn }: ConnectionCardProps) {
  const { graph, words, geometry, hoveredId, act } = view;
  const { id, condicao, retornar_tarefa_anterior, aguardar_convergencia } = connection;
  // Prefix of the record's fields for the far end: an outgoing connection reads `destino_id`,
  // `destino_codigo` and `destino_nome`, an incoming one the `origem_` fields.
  const end = isOutgoing ? 'destino' : 'origem';
  // Undefined if the graph has no stage with that id. The card still shows the code and name held
  // by the connection, but leaves out the button that focuses the stage.
  const other = graph.nos.find((stage) => stage.id === connection[`${end}_id`]);
  const lane = geometry.returnLaneOf.get(id) ?? 0;
  // Depends on which list the card is in, not on the connection: a return that also appears among
  // the ordinary connections is drawn there without lane colours. The chip with the return number
  // is shown only when this is set.
  const colours = isReturn ? getReturnConnectionColours(lane) : undefined;
  const [code, name] = [connection[`${end}_codigo`], connection[`${end}_nome`]];
  return (
    <Box
      {...getConnectionHoverHandlers(id, act)}
      sx={{
        mb: 1,
        p: 1.25,
        border: 1,
        borderColor: hoveredId === id ? 'primary.main' : (colours?.border ?? 'divider'),
        borderRadius: 1,
        bgcolor: hoveredId === id ? 'action.selected' : undefined,
      }}
    >
      <Stack direction="row" sx={{ flexWrap: 'wrap', gap: 0.5, '&:not(:empty)': { mb: 0.75 } }}>
        {colours && (
          <Chip
            size="small"
            label={`[${formatReturnConnectionNumber(lane)}] ${isOutgoing ? 'Retorna para' : 'Recebe de'} ${code || UNNAMED[end].code}`}
            sx={{ bgcolor: colours.bg, color: colours.color, border: 1, borderColor: colours.border }}
          />
        )}
        {!isReturn && <Chip size="small" label={code || 'FORM'} />}
        {!isReturn && retornar_tarefa_anterior && <Chip size="small" label="↺ Retorno operacional" />}
        {!isReturn && isOutgoing && aguardar_convergencia && (
          <Chip size="small" label={`Aguardar convergência (${words.executions})`} />
        )}
        {isUnauthorizedLoop(connection) && <Chip size="small" color="error" label="Ciclo não autorizado" />}
      </Stack>
      <Typography variant="body2" sx={{ fontWeight: 700 }}>
        {name || (isReturn ? UNNAMED[end].name : 'Destino não informado')}
      </Typography>
      {condicao !== undefined && (
        <Typography variant="body2" color="textSecondary">
          {isReturn ? formatReturnCondition(condicao) : formatCondition(condicao)}
        </Typography>
      )}
      <Stack direction="row" sx={{ flexWrap: 'wrap', mt: 0.5, ml: -0.5 }}>
        <Button size="small" onClick={() => act.select({ kind: 'connection', id })}>
          Destacar conexão →
        </Button>
        {other && (
          <Button size="small" onClick={() => act.select({ kind: 'stage', id: other.id })}>
            Focar etapa
          </Button>
        )}
      </Stack>
    </Box>
  );
}

/**
 * Fallback texts for a return whose far end has no code or name, keyed by the same prefix as the
 * record's fields. The constant is declared below the component but is read only while rendering,
 * after the module has been evaluated.
 */
const UNNAMED = {
  origem: { code: 'Origem', name: 'Origem do retorno' },
  destino: { code: 'Destino', name: 'Destino do retorno' },
};

/**
 * A missing condition and one without a description give the same text here, "Disparo imediato".
 */
const formatReturnCondition = (condition: FlowCondition | null) =>
  `Condição: ${condition?.descricao || 'Disparo imediato'}`;

/**
 * Tells the two cases apart: null is an immediate trigger, while a condition without a description
 * falls back to its operator label and then to "Condição ativa".
 */
const formatCondition = (condition: FlowCondition | null) =>
  condition
    ? `⚡ Condição: ${condition.descricao || condition.operador_rotulo || 'Condição ativa'}`
    : 'Disparo imediato / sem condição restritiva';
