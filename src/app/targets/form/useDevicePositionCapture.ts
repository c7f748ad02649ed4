/*
 * Requests the device's position and tracks the state of that request for a form. Each start,
 * finish or cancellation goes through updateState, which raises a shared counter, so a capture can
 * tell after its await whether it is still the latest. Only the latest may fill in coordinates or
 * set a notice.
 */
import { useRef, useState } from 'react';
import { errorText } from '../../../client/errors';
import type { Coordinates } from '../../../form/positions/distances';
import { captureCoordinates } from '../../core/location/currentPosition';
import type { Notice } from '../../core/widgets/notices/notice';

/** Field name by which the form can focus the notice about the position. */
export const POSITION_NOTICE = 'position-notice';

/** Fills in the device's position, unless the user types coordinates meanwhile. */
export function useDevicePositionCapture(fillIn: (position: Coordinates) => void) {
  const [isCapturing, setCapturing] = useState(false);
  const [notice, setNotice] = useState<Notice | null>(null);
  const latest = useRef(0);

  function updateState(nextIsCapturing: boolean, nextNotice: Notice | null = null) {
    setCapturing(nextIsCapturing);
    setNotice(nextNotice);
    latest.current += 1;
    return latest.current;
  }

  async function capture() {
    // The number is taken before the wait. If capture 1 is cancelled, the counter becomes 2, and
    // the late result of capture 1 is dropped.
    const own = updateState(true);
    try {
      const position = await captureCoordinates();
      if (own !== latest.current) return;
      fillIn(position);
      updateState(false, CAPTURED);
    } catch (failure) {
      // An error thrown by fillIn also ends here, as the call is inside the try block.
      if (own === latest.current) updateState(false, { severity: 'error', text: errorText(failure) });
    }
  }

  /** Prevents saving before the position is known. Returns the field to focus. */
  function blockSavingWhileCapturing() {
    if (!isCapturing) return null;
    // Leaves the counter alone, so the running capture stays valid and can still fill in its
    // position.
    setNotice(STILL_CAPTURING);
    return POSITION_NOTICE;
  }

  return {
    isCapturing,
    notice,
    capture,
    cancelCapture: () => updateState(false),
    dismissNotice: () => setNotice(null),
    blockSavingWhileCapturing,
  };
}

const CAPTURED: Notice = {
  severity: 'success',
  text: 'Localização GPS captada no dispositivo. Revise os dados e salve o cadastro para confirmar como coordenada oficial.',
};

const STILL_CAPTURING: Notice = {
  severity: 'info',
  text: 'A localização ainda está sendo captada. Aguarde para gravar, ou informe as coordenadas.',
};
