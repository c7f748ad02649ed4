/*
 * Renders the lines that explain where an event came from, choosing among three sources in a fixed
 * order. A list of origin executions comes first, then a single origin, then the acting user. The
 * first source that is present ends the choice, so a user is named only when the event has no
 * origin.
 */
import { Typography } from '@mui/material';
import type { ExecutionEvent } from '../../../../client/records/executionEvents';
import { inflect } from '../../../../text/words/agreement';
import type { PortalWords } from '../../vocabulary/portalWords';
import { ExecutionLink } from '../ExecutionLink';
import { hasSeveralOriginExecutions } from './eventTitle';

/**
 * Types that never credit a user, even if ator_tipo is 'USUARIO'.
 */
const AUTOMATIC_EVENTS = [
  'AUTOMACAO_DISPARADA',
  'AUTOMACAO_CONCLUIDA',
  'AUTOMACAO_FALHOU',
  'AUTOMACAO_APOS_FINALIZACAO',
];

/** Shows who caused an event, or which executions led to it. */
export function EventOrigin({ event, words }: { event: ExecutionEvent; words: PortalWords }) {
  const { tipo, ator, ator_tipo, execucao_origem: origin, execucoes_origem: origins } = event;
  // The feminine form goes in and inflect fits it to the Portal's word, so "chamado" gives
  // "Criado".
  const created = inflect('Criada', words.execution);
  // A non-empty list ends the function here, so the branches below run for an empty list only.
  if (origins.length > 0) {
    return (
      hasSeveralOriginExecutions(event) && (
        <>
          <Typography variant="body2">
            {created} por convergência de {origins.length} {words.executions}.
          </Typography>
          <ul style={{ margin: 0 }}>
            {origins.map((execution) => (
              <li key={execution.id || execution.numero}>
                <ExecutionLink execution={execution} />
              </li>
            ))}
          </ul>
        </>
      )
    );
  }
  if (origin) {
    // Every other link type, or none, is worded as "automação".
    const isReturn = origin.tipo_vinculo === 'RETORNO_RETRABALHO';
    return (
      <>
        <Typography variant="body2">
          {created} por {isReturn ? 'retorno para continuidade do processo' : 'automação'}.
        </Typography>
        <Typography variant="body2">
          Efetuado por: <ExecutionLink execution={origin} />
        </Typography>
      </>
    );
  }
  const isOwnDeed = ator_tipo === 'USUARIO' && !AUTOMATIC_EVENTS.includes(tipo);
  return (
    isOwnDeed &&
    ator?.nome && (
      <Typography variant="body2" data-testid="execution-event-authorship">
        Usuário: {ator.nome}
      </Typography>
    )
  );
}
