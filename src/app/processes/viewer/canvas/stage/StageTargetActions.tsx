/*
 * Lists a stage's target actions on its card: a count line, then up to two buttons and a "+n" chip
 * for the remainder. Each button toggles its action in the view's selection, which this component
 * reads but doesn't hold.
 */
import type { MouseEvent } from 'react';
import type { FlowTargetAction } from '../../../../../form/records/processRecords';
import type { PortalWords } from '../../../../core/vocabulary/portalWords';
import { targetActionLabel } from '../../../drawing/flowLabels';
import type { Selected } from '../../view/selection';
import type { FlowActions } from '../../view/useFlowDiagram';
import { formatTargetActionCount } from './StageFooter';

interface StageTargetActionsProps {
  targetActions: readonly FlowTargetAction[];
  selected: Selected | null;
  words: PortalWords;
  act: FlowActions;
}

const SHOWN = 2;

export function StageTargetActions({ targetActions, selected, words, act }: StageTargetActionsProps) {
  // Zero or negative when everything fits, which hides the chip: 5 actions give two buttons and
  // "+3", while 1 action gives -1 and no chip.
  const rest = targetActions.length - SHOWN;
  function toggle(event: MouseEvent, { id }: FlowTargetAction) {
    // Keeps the click from also reaching handlers on the surrounding card.
    event.stopPropagation();
    // Both kind and id must match, since a stage or connection selected under the same id is a
    // different element.
    if (selected?.kind === 'targetAction' && selected.item.id === id) act.clear();
    else act.select({ kind: 'targetAction', id });
  }
  return (
    <div className="details actions">
      <small>{formatTargetActionCount(targetActions.length, words)}</small>
      <div className="chips">
        {targetActions.slice(0, SHOWN).map((action) => (
          <button
            key={action.id}
            type="button"
            className="chip"
            title={targetActionLabel(action, words)}
            onClick={(event) => toggle(event, action)}
          >
            {action.tipo === 'ASSOCIAR_CLASSIFICACAO' && action.classificacao
              ? `+ ${action.classificacao.nome}`
              : targetActionLabel(action, words)}
          </button>
        ))}
        {rest > 0 && (
          <span className="chip" style={{ flexShrink: 0 }}>
            +{rest}
          </span>
        )}
      </div>
    </div>
  );
}
