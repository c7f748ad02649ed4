import { Box, GlobalStyles, type SxProps, type Theme } from '@mui/material';
// bundled with the code: if a separate stylesheet failed to load, the map would be unusable
import libraryStyles from 'leaflet/dist/leaflet.css?inline';
import type { Ref } from 'react';

interface MapAreaProps {
  /** Name of the map for screen readers. */
  label: string;
  container: Ref<HTMLDivElement>;
  /** `region` if the page shows more than the map. */
  role?: 'application' | 'region';
  testId?: string;
  sx?: SxProps<Theme>;
}

/** The element in which a map is drawn, with the styles of its markers. */
export function MapArea({ label, container, role = 'application', testId, sx }: MapAreaProps) {
  return (
    <>
      <GlobalStyles styles={libraryStyles} />
      <Box sx={[MAP_STYLES, sx ?? {}].flat()}>
        {/* has no `sx`, as a change of styles would remove the classes that Leaflet adds to this element */}
        <Box ref={container} role={role} aria-label={label} data-testid={testId} />
      </Box>
    </>
  );
}

const MAP_STYLES = {
  // stretches the map to the size of its frame
  display: 'grid',
  // keeps Leaflet's layers, with a z-index of up to 1000, below dialogs and menus
  isolation: 'isolate',
  border: 1,
  borderColor: 'divider',
  borderRadius: 1,
  overflow: 'hidden',
  '& .leaflet-container': { bgcolor: '#e9f1ee', font: 'inherit', fontSize: '0.875rem' },
  '& .leaflet-bar a, & .leaflet-popup a.leaflet-popup-close-button': {
    width: 44,
    height: 44,
    lineHeight: '44px',
    color: 'text.primary',
  },
  '& .leaflet-popup-content': { marginRight: '48px', overflowWrap: 'anywhere' },
  '& .tovalin-cluster': {
    display: 'grid',
    placeItems: 'center',
    border: '2px solid #fff',
    borderRadius: '50%',
    bgcolor: '#455a64',
    color: '#fff',
    fontWeight: 700,
    boxShadow: '0 2px 6px rgb(0 0 0 / 40%)',
    // makes the touch target larger than the visible circle
    '&::after': { content: '""', position: 'absolute', inset: '-4px' },
  },
  '& .tovalin-map-pin > div': {
    position: 'absolute',
    display: 'grid',
    justifyItems: 'center',
    transform: 'translate(-50%, -100%)',
    '& span': {
      mb: '2px',
      px: 1,
      py: '2px',
      borderRadius: '12px',
      color: '#fff',
      fontSize: 11,
      fontWeight: 700,
      lineHeight: 1.3,
      whiteSpace: 'nowrap',
      boxShadow: '0 1px 4px rgb(0 0 0 / 40%)',
    },
    '& i': {
      boxSizing: 'border-box',
      width: 14,
      height: 14,
      border: '2px solid #fff',
      borderRadius: '50% 50% 50% 0',
      transform: 'rotate(-45deg)',
    },
  },
  '& .leaflet-control-attribution, & .leaflet-control-attribution a': { color: 'text.primary' },
} as const;
