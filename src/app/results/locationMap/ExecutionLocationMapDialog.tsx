/*
 * Shows where an execution was started and finished, in a dialog with a title bar or, on phones,
 * filling the screen under a floating close button. Both layouts hand the same props to
 * `LocationMapOrNotice`, which keeps the valid points as captures and words a notice for the
 * missing ones. With at least one capture it renders the lazily loaded map, otherwise an alert.
 */
import CloseIcon from '@mui/icons-material/Close';
import { Alert, Box, Button, DialogActions, DialogContent, useMediaQuery } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { phrase } from '../../../text/words/agreement';
import { chunkQuery } from '../../core/lazyLoading/loadChunk';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { ActionButton } from '../../core/widgets/ActionButton';
import { BaseDialog } from '../../core/widgets/dialogs/BaseDialog';
import { DialogTitleWithClose } from '../../core/widgets/dialogs/DialogTitleWithClose';
import { QueryContent } from '../../core/widgets/loading/QueryContent';
import {
  isValidCapturePoint,
  type MapCapturePoint,
  type MapCaptureStatus,
  missingCaptureNotice,
} from './captures';
import type { Capture } from './drawLocationPins';
import type { ExecutionLocationMapProps } from './ExecutionLocationMap';

interface ExecutionLocationMapDialogProps {
  open: boolean;
  onClose: () => void;
  title: string;
  startPoint: MapCapturePoint | null;
  endPoint: MapCapturePoint | null;
  startStatus: MapCaptureStatus | null;
  endStatus: MapCaptureStatus | null;
}

/** Phones, in portrait or landscape: the map fills the whole screen. */
const PHONE_WINDOW = '(max-width: 599.95px), (orientation: landscape) and (max-height: 520px)';

export function ExecutionLocationMapDialog(props: ExecutionLocationMapDialogProps) {
  const { open, onClose, title } = props;
  // A window 599px wide, or one of 900 by 500 in landscape, gets the full-screen layout; 600 by
  // 900 gets the title bar. Crossing the limit while the dialog is open mounts a new map, as the
  // two branches render different components.
  const isSmall = useMediaQuery(PHONE_WINDOW);
  return (
    <BaseDialog
      open={open}
      onClose={onClose}
      // without a title bar, the dialog needs a label for screen readers
      aria-label={isSmall ? title : undefined}
      fullWidth
      maxWidth="md"
      fullScreen={isSmall}
      // no border: it would keep the map clear of the phone's system bars, but the map extends below them
      slotProps={{ paper: { sx: { '&&': { border: 0 } } } }}
    >
      {isSmall ? (
        <FullScreenMap {...props} />
      ) : (
        <>
          <DialogTitleWithClose onClose={onClose}>{title}</DialogTitleWithClose>
          <DialogContent sx={{ display: 'flex', flexDirection: 'column', gap: 1, '&&': { pt: 1 } }}>
            <LocationMapOrNotice {...props} isSmall={false} />
          </DialogContent>
          <DialogActions>
            <Button onClick={onClose}>Fechar</Button>
          </DialogActions>
        </>
      )}
    </BaseDialog>
  );
}

/**
 * The relative box is what the floating legend and the close button are positioned against, and
 * its flex column lets the map take the remaining height.
 */
function FullScreenMap(props: ExecutionLocationMapDialogProps) {
  return (
    <Box sx={{ position: 'relative', flex: 1, display: 'flex', flexDirection: 'column' }}>
      <LocationMapOrNotice {...props} isSmall />
      <Box sx={CLOSE_BUTTON_CORNER}>
        <ActionButton label="fechar" tooltip="Fechar" onClick={props.onClose} sx={CLOSE_BUTTON_STYLE}>
          <CloseIcon />
        </ActionButton>
      </Box>
    </Box>
  );
}

/**
 * The legend ends 60px from the right and the notice starts 64px from the top, both plus the safe
 * area, to leave this corner free. Change the three together.
 */
const CLOSE_BUTTON_CORNER = {
  position: 'absolute',
  zIndex: 1,
  top: 'max(8px, env(safe-area-inset-top))',
  right: 'max(8px, env(safe-area-inset-right))',
} as const;

const CLOSE_BUTTON_STYLE = { bgcolor: 'background.paper', boxShadow: 3, '&:hover': { bgcolor: 'grey.200' } };

function LocationMapOrNotice(
  props: ExecutionLocationMapDialogProps & Pick<ExecutionLocationMapProps, 'isSmall'>,
) {
  const { startPoint, endPoint, startStatus, endStatus, isSmall } = props;
  const { Execution, execution } = usePortalWords();
  // The map's effect depends on this array: a new one redraws the pins and fits the view again,
  // which would undo the user's panning and zooming on each render.
  const captures = useMemo(() => {
    const toCaptures = (label: string, color: string, point: MapCapturePoint | null): Capture[] =>
      isValidCapturePoint(point)
        ? [{ label, color, heading: `${label} ${phrase('da', Execution)}`, point }]
        : [];
    // The start must come first, as `drawLocationPins` takes the captures by position. With one
    // valid point the array has one item, and the pins are never combined.
    return [
      ...toCaptures('Início', '#1976d2', startPoint),
      ...toCaptures('Finalização', '#2e7d32', endPoint),
    ];
  }, [startPoint, endPoint, Execution]);
  // Empty texts, for captured or unneeded positions, are dropped. A valid start and a required
  // finish with the status TIMEOUT leave just “Finalização: não capturada (tempo esgotado)”.
  const missing = [
    missingCaptureNotice('Início', isValidCapturePoint(startPoint), startStatus),
    missingCaptureNotice('Finalização', isValidCapturePoint(endPoint), endStatus),
  ].filter(Boolean);
  if (captures.length > 0) return <LazyLocationMap {...{ captures, missing, isSmall }} />;
  return (
    <Alert
      severity="info"
      data-testid="execution-location-map-no-coords-notice"
      // keeps the text clear of the close button
      sx={isSmall ? { m: 1, mt: 'calc(64px + env(safe-area-inset-top))' } : undefined}
    >
      Nenhuma coordenada foi capturada para {phrase('esta', execution)}.
      {missing.length > 0 && ` ${missing.join(' · ')}.`}
    </Alert>
  );
}

/** Lazily loaded, as the map library is large. */
function LazyLocationMap(map: ExecutionLocationMapProps) {
  // The imports from the map's modules above are type-only and vanish when compiled. Importing a
  // value from them would pull Leaflet into this chunk and defeat the lazy loading.
  const file = useQuery(chunkQuery('capture-map', () => import('./ExecutionLocationMap')));
  return (
    <QueryContent query={file} loadingText="Carregando mapa...">
      {({ ExecutionLocationMap }) => <ExecutionLocationMap {...map} />}
    </QueryContent>
  );
}
