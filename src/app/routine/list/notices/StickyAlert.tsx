/*
 * Wraps an Alert so that it sticks just below the app bar.
 */
import { Alert, type AlertProps } from '@mui/material';
import { APP_BAR_HEIGHT } from '../../../core/layout/frameSizes';
import { ignorePressesBelowMessage } from '../../../core/presses/unseenContent';

/** Message that stays visible while the list scrolls. */
export function StickyAlert(props: Pick<AlertProps, 'severity' | 'onClose' | 'children'>) {
  return <Alert ref={ignorePressesBelowMessage} {...props} sx={IN_SIGHT} />;
}

/**
 * The 8px leave a gap under the bar at each of its two heights. Without the offset, the bar would
 * cover the message.
 */
const IN_SIGHT = {
  position: 'sticky',
  top: { xs: `calc(${APP_BAR_HEIGHT.xs} + 8px)`, sm: `calc(${APP_BAR_HEIGHT.sm} + 8px)` },
  zIndex: 'appBar',
  mb: 2,
};
