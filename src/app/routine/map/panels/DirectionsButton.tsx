/*
 * Renders an icon link that opens directions to a target in a new tab, built from the target's
 * coordinates.
 */
import DirectionsIcon from '@mui/icons-material/Directions';
import { IconButton, Tooltip } from '@mui/material';
import { directionsUrl } from '../directions';
import type { MapTarget } from '../work/mapTargets';

interface DirectionsButtonProps {
  target: MapTarget;
  label: string;
  testId?: string;
}

/** Opens the navigation to the target in the user's map app. */
export function DirectionsButton({ target, label, testId }: DirectionsButtonProps) {
  const url = directionsUrl(target.latitude, target.longitude);
  // No button is shown when `directionsUrl` gives no address, so callers can render this component
  // without checking the coordinates themselves.
  if (!url) return null;
  return (
    <Tooltip title="Como chegar">
      <IconButton
        color="primary"
        aria-label={label}
        data-testid={testId}
        href={url}
        target="_blank"
        rel="noopener noreferrer"
      >
        <DirectionsIcon />
      </IconButton>
    </Tooltip>
  );
}
