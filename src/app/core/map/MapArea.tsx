import { Box, GlobalStyles, type SxProps, type Theme } from '@mui/material';
// with the code, not as a file of its own: a map without its styles would be a heap of pictures
import libraryStyles from 'leaflet/dist/leaflet.css?inline';
import type { Ref } from 'react';

interface MapAreaProps {
  /** What the map shows. */
  label: string;
  container: Ref<HTMLDivElement>;
  /** A page that consists of more than the map may call it one of its regions. */
  role?: 'application' | 'region';
  testId?: string;
  sx?: SxProps<Theme>;
}

/** Where a map is drawn. Without its picture of the land it is still a place with things on it. */
export function MapArea({ label, container, role = 'application', testId, sx }: MapAreaProps) {
  return (
    <>
      <GlobalStyles styles={libraryStyles} />
      <Box sx={[LOOK, sx ?? {}].flat()}>
        {/* the library gives this element classes of its own, which must outlive a change of the look */}
        <Box ref={container} role={role} aria-label={label} data-testid={testId} />
      </Box>
    </>
  );
}

const LOOK = {
  // the map fills it
  display: 'grid',
  // the library numbers its layers up to 1000, above every dialog and menu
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
    // a finger needs more than the disc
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
