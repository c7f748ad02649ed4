import { useRef, useState } from 'react';
import { errorText } from '../../../client/errors';
import type { Coordinates } from '../../../form/positions/distances';
import { captureCoordinates } from '../../core/location/currentPosition';
import type { Notice } from '../../core/widgets/notices/notice';

/** Field name by which the form can focus the notice about the position. */
export const POSITION_NOTICE = 'position-notice';

/** Fills in the device's position, unless the user types coordinates meanwhile. */
export function usePositionCapture(fillIn: (position: Coordinates) => void) {
  const [isCapturing, setCapturing] = useState(false);
  const [notice, setNotice] = useState<Notice | null>(null);
  const latest = useRef(0);

  function turnTo(nextIsCapturing: boolean, nextNotice: Notice | null = null) {
    setCapturing(nextIsCapturing);
    setNotice(nextNotice);
    latest.current += 1;
    return latest.current;
  }

  async function capture() {
    const own = turnTo(true);
    try {
      const position = await captureCoordinates();
      if (own !== latest.current) return;
      fillIn(position);
      turnTo(false, CAPTURED);
    } catch (failure) {
      if (own === latest.current) turnTo(false, { severity: 'error', text: errorText(failure) });
    }
  }

  /** Prevents saving before the position is known. Returns the field to focus. */
  function askForPatience() {
    if (!isCapturing) return null;
    setNotice(ON_ITS_WAY);
    return POSITION_NOTICE;
  }

  return {
    isCapturing,
    notice,
    capture,
    giveUp: () => turnTo(false),
    dismissNotice: () => setNotice(null),
    askForPatience,
  };
}

const CAPTURED: Notice = {
  severity: 'success',
  text: 'Localização GPS captada no dispositivo. Revise os dados e salve o cadastro para confirmar como coordenada oficial.',
};

const ON_ITS_WAY: Notice = {
  severity: 'info',
  text: 'A localização ainda está sendo captada. Aguarde para gravar, ou informe as coordenadas.',
};
