/*
 * Selects what to show below an event in an execution's history. Some details depend on the
 * event's type, others only on whether their data are present, so one event may show several of
 * them. The texts about reviews and phone submissions come from helpers, and the Portal's words
 * replace the general names of targets and forms.
 */
import { Chip, Tooltip, Typography } from '@mui/material';
import type { ExecutionEvent } from '../../../../client/records/executionEvents';
import { formatCellNumber } from '../../../../text/cells';
import { phrase } from '../../../../text/words/agreement';
import { capitalizeWord } from '../../../../text/words/casing';
import type { PortalWords } from '../../vocabulary/portalWords';
import { AutomationActionList } from '../automation/AutomationActionList';
import { ChangeLine } from '../ChangeLine';
import { EventLocationChip } from './EventLocationChip';
import { PhoneSubmissionDetails } from './PhoneSubmissionDetails';
import type { OptionLabels } from './phoneSubmissionTexts';
import { describeReviewerChange, getReviewReasonChipProps } from './reviewTexts';

interface EventDetailsProps {
  event: ExecutionEvent;
  words: PortalWords;
  optionLabels: OptionLabels;
}

/** Details of an event, below its title, time and author. */
export function EventDetails({ event, words, optionLabels }: EventDetailsProps) {
  const { tipo, processamento_mobile, acoes, nota_final, alteracoes, motivo_cancelamento } = event;
  // Both helpers get every event, whatever its type; a falsy result shows nothing.
  const reason = getReviewReasonChipProps(event);
  const sentence = describeReviewerChange(event);
  // The score is compared with null, as a score of 0 is a result that must be shown. In the list
  // of changes, the field's name is the key, so a field may occur only once per event.
  return (
    <>
      {tipo === 'EXECUCAO_CRIADA' && <TargetResponsiblePerson event={event} words={words} />}
      {processamento_mobile && (
        <PhoneSubmissionDetails report={processamento_mobile} optionLabels={optionLabels} />
      )}
      {tipo === 'AUTOMACAO_APOS_FINALIZACAO' && <AutomationActionList actions={acoes} words={words} />}
      {nota_final !== null && <FinalScore score={nota_final} />}
      <EventLocationChip location={event.geolocalizacao} />
      {motivo_cancelamento && <Typography color="error">Motivo: {motivo_cancelamento}</Typography>}
      {tipo === 'AUTOMACAO_FALHOU' && <Typography color="error">{event.mensagem_automacao}</Typography>}
      {tipo === 'EXECUCAO_ALTERADA' &&
        alteracoes.map(({ campo, valor_anterior, valor_novo }) => (
          <ChangeLine
            key={campo}
            label={getChangedFieldLabel(campo, words)}
            before={valor_anterior}
            after={valor_novo}
          />
        ))}
      {reason && <Chip size="small" variant="outlined" {...reason} />}
      {sentence && <Typography variant="body2">{sentence}</Typography>}
    </>
  );
}

/**
 * Translates the field names in the record into the labels on the screen. The comparison is exact,
 * including capitals and accents.
 */
function getChangedFieldLabel(field: string, { target, form }: PortalWords): string {
  if (field === 'Alvo') return capitalizeWord(target);
  // Names other than the two compared here get the label “Executor”, so a further kind of field
  // needs its own case.
  return field === 'Formulário' ? capitalizeWord(form) : 'Executor';
}

function TargetResponsiblePerson({ event, words }: Pick<EventDetailsProps, 'event' | 'words'>) {
  // Without a person, the whole line is left out. With one, the code and name are joined if
  // present: “7” and “Ana” give “7 - Ana”, a name alone gives “Ana”, and a person with neither is
  // shown as a dash.
  const person = event.responsavel_alvo;
  return (
    person && (
      <Typography variant="body2">
        <b>Responsável {phrase('da', capitalizeWord(words.target))}:</b>{' '}
        {[person.codigo, person.nome].filter(Boolean).join(' - ') || '—'}
      </Typography>
    )
  );
}

/**
 * Shows the raw weighted points, not the grade from 0 to 10, which the tooltip explains.
 * `describeChild` makes the tooltip a description; otherwise it would replace the chip's text as
 * its accessible name.
 */
function FinalScore({ score }: { score: number }) {
  return (
    <Tooltip
      title="Pontuação ponderada bruta da finalização (diferente da nota normalizada na escala de 0 a 10)"
      describeChild
    >
      <Chip
        size="small"
        variant="outlined"
        color="success"
        label={`Pontuação final: ${formatCellNumber(score)} pts`}
      />
    </Tooltip>
  );
}
