import { Typography } from '@mui/material';
import { ExecutionLink } from '../ExecutionLink';
import type { TimelineWords } from '../timelineWords';
import { hasSeveralOrigins } from './eventTitle';
import type { ExecutionEvent } from './executionEvent';

const AUTOMATIC_EVENTS = [
  'AUTOMACAO_DISPARADA',
  'AUTOMACAO_CONCLUIDA',
  'AUTOMACAO_FALHOU',
  'AUTOMACAO_APOS_FINALIZACAO',
];

/** Who did it, or which executions led to it. */
export function EventOrigin({ event, words }: { event: ExecutionEvent; words: TimelineWords }) {
  const { tipo, ator, ator_tipo, execucao_origem: origin, execucoes_origem: origins } = event;
  if (origins?.length) {
    return (
      hasSeveralOrigins(event) && (
        <>
          <Typography variant="body2">
            Criada por convergência de {origins.length} {words.executionsLower}.
          </Typography>
          <ul style={{ margin: 0 }}>
            {origins.map((execution) => (
              <li key={execution.id ?? execution.numero}>
                <ExecutionLink execution={execution} />
              </li>
            ))}
          </ul>
        </>
      )
    );
  }
  if (origin) {
    const isReturn = origin.tipo_vinculo === 'RETORNO_RETRABALHO';
    return (
      <>
        <Typography variant="body2">
          {isReturn ? 'Criada por retorno para continuidade do processo.' : 'Criada por automação.'}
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
    ator && (
      <Typography variant="body2" data-testid="execution-event-authorship">
        Usuário: {ator.nome}
      </Typography>
    )
  );
}
