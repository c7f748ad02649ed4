/*
 * Draws the body of one event in a target's history, in one of three forms. An automation shows
 * its actions and the execution behind it, an event with a sentence shows that, and any other
 * shows its changed fields and their author. The last choice rests on `describeTargetEvent`
 * returning an empty string, so events of an unknown type end up there too.
 */
import { Button, Typography } from '@mui/material';
import { useState } from 'react';
import type { TargetEvent } from '../../../../client/records/target';
import { AutomationActionList } from '../../../core/timeline/automation/AutomationActionList';
import { ChangeLine } from '../../../core/timeline/ChangeLine';
import { ExecutionLink } from '../../../core/timeline/ExecutionLink';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import {
  changedFieldLabel,
  describeTargetEvent,
  listAddedFiles,
  targetEventAuthorText,
} from './targetEventTexts';

interface TargetEventDetailsProps {
  event: TargetEvent;
  words: PortalWords;
}

export function TargetEventDetails({ event, words }: TargetEventDetailsProps) {
  // Has to come before the sentence, which is empty for automations as well: they would be drawn
  // as field changes otherwise.
  if (event.tipo === 'AUTOMACAO_APOS_FINALIZACAO') {
    const execution = event.efetuado_por_execucao;
    return (
      <>
        <AutomationActionList actions={event.acoes} words={words} />
        <Typography variant="body2">
          Efetuado por: {execution ? <ExecutionLink execution={execution} /> : 'Sistema'}
        </Typography>
      </>
    );
  }
  const sentence = describeTargetEvent(event, words.target);
  if (sentence) {
    // The sentence already names the author, so no line for the author follows. For added files it
    // only gives counts, and the list below adds the names.
    return (
      <>
        <Typography variant="body2">{sentence}</Typography>
        {event.tipo === 'ANEXOS_ADICIONADOS' && <AddedFilesList lines={listAddedFiles(event)} />}
      </>
    );
  }
  // Without changes only the author's line remains. The keys expect a field to occur once per
  // event.
  return (
    <>
      {event.alteracoes.map((change) => (
        <ChangeLine
          key={change.campo}
          label={changedFieldLabel(change, words)}
          before={change.valor_anterior}
          after={change.valor_novo}
        />
      ))}
      <Typography variant="body2" color="textSecondary">
        {targetEventAuthorText(event)}
      </Typography>
    </>
  );
}

/**
 * Starts folded, with the number of files on the button, such as "Ver itens (3)". Each event's
 * list folds on its own.
 */
function AddedFilesList({ lines }: { lines: string[] }) {
  const [isUnfolded, setIsUnfolded] = useState(false);
  return (
    <>
      <Button size="small" aria-expanded={isUnfolded} onClick={() => setIsUnfolded(!isUnfolded)}>
        {isUnfolded ? 'Ocultar itens' : `Ver itens (${lines.length})`}
      </Button>
      {isUnfolded &&
        lines.map((line, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two files may have one name, and the list never changes
          <Typography key={place} variant="body2">
            {line}
          </Typography>
        ))}
    </>
  );
}
