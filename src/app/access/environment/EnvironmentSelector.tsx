/*
 * Wraps the logo in a button that counts taps and opens the server dialog after the tenth. The
 * count lives in a detector outside React's state, so a tap alone causes no new render. The dialog
 * is loaded lazily and mounted only while open, so it starts afresh each time.
 */
import { ButtonBase, Typography } from '@mui/material';
import { useEffect, useState } from 'react';
import { getServerCatalogue } from '../../../boot/selectedServer';
import { lazyComponent } from '../../core/lazyLoading/lazyComponent';
import { useLazyDialog } from '../../core/lazyLoading/useLazyDialog';
import { BrandLogo } from '../SignInLayout';
import { createTenTapDetector } from './tapDetector';

const EnvironmentDialog = lazyComponent(() => import('./EnvironmentDialog'), 'EnvironmentDialog');

/** Logo on the Android app's sign-in page. Ten taps on it open the dialog for choosing another server. */
export function EnvironmentSelector({ disabled }: { disabled: boolean }) {
  const [isOpen, setOpen] = useState(false);
  const dialog = useLazyDialog(EnvironmentDialog);
  // Created once by the initialiser function. A new detector in each render would lose the taps
  // counted so far.
  const [taps] = useState(() => createTenTapDetector(() => dialog.open(() => setOpen(true))));

  // taps before a sign-in attempt don't count towards the ten that open the dialog
  useEffect(() => {
    // With 6 taps before the button is disabled and 4 after it is enabled again, the count is 4
    // and nothing opens.
    if (disabled) taps.reset();
  }, [disabled, taps]);

  return (
    <>
      <ButtonBase
        aria-label="Logotipo Tovalin"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        disabled={disabled}
        disableRipple
        onClick={taps.tap}
        sx={{
          display: 'block',
          width: '100%',
          borderRadius: 2,
          userSelect: 'none',
          WebkitTouchCallout: 'none',
          touchAction: 'pan-y',
        }}
      >
        <BrandLogo />
      </ButtonBase>
      {getServerCatalogue()?.selected.environment === 'development' && (
        <Typography component="p" variant="caption" color="textSecondary" sx={{ textAlign: 'center' }}>
          Homologação
        </Typography>
      )}
      {isOpen && <EnvironmentDialog onClose={() => setOpen(false)} />}
    </>
  );
}
