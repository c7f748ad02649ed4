/*
 * Shows a small tip over the lower left corner of the diagram that explains how to move, zoom and
 * select. The wording depends on the main pointing device, and the parent decides whether the tip
 * is shown, as closing it only calls `onClose`.
 */
import CloseIcon from '@mui/icons-material/Close';
import LightbulbIcon from '@mui/icons-material/LightbulbOutlined';
import { Paper, useMediaQuery } from '@mui/material';
import { LOW_WINDOW } from '../../../core/theme';
import { ActionButton } from '../../../core/widgets/ActionButton';

const FOR_MOUSE =
  'Arraste etapas para organizar • Scroll para zoom • Clique em uma etapa para Explorar Caminho';
const FOR_FINGERS = 'Arraste para mover • Dois dedos para zoom • Toque em uma etapa para Explorar Caminho';

export function FlowNavigationHint({ onClose }: { onClose: () => void }) {
  // Matches if the primary pointer is a finger or similarly imprecise; a laptop with a touch
  // screen usually still gets the mouse text. The tip is hidden by style under LOW_WINDOW, so it
  // stays mounted there.
  const isTouched = useMediaQuery('(pointer: coarse)');
  return (
    <Paper
      elevation={2}
      sx={{
        position: 'absolute',
        [LOW_WINDOW]: { display: 'none' },
        left: 12,
        bottom: 12,
        maxWidth: 'calc(100% - 24px)',
        display: 'flex',
        alignItems: 'center',
        gap: 1,
        pl: 1.5,
        fontSize: '0.8125rem',
      }}
    >
      <LightbulbIcon fontSize="small" />
      <span>
        <b>Dica:</b> {isTouched ? FOR_FINGERS : FOR_MOUSE}
      </span>
      <ActionButton label="Ocultar dica" size="small" onClick={onClose}>
        <CloseIcon fontSize="small" />
      </ActionButton>
    </Paper>
  );
}
