import { Box, Slider, Stack, Typography } from '@mui/material';
import { type CSSProperties, useId, useRef, useState } from 'react';
import Cropper, { type CropperProps, type MediaSize } from 'react-easy-crop';
import type { CropArea } from './profilePhoto';

const MAX_ZOOM = 3;

interface PhotoFramingProps {
  sourceUrl: string;
  /** The part of the picture inside the frame, each time that it has come to rest. */
  onFrame: (area: CropArea) => void;
}

/** The picture under a square frame. It lives apart from its dialog, as it is drawn anew with every move. */
export function PhotoFraming({ sourceUrl, onFrame }: PhotoFramingProps) {
  const [position, setPosition] = useState({ x: 0, y: 0 });
  const [zoom, setZoom] = useState(1);
  /** In percent of the picture's width and height. */
  const [part, setPart] = useState<CropArea | null>(null);
  const [fit, setFit] = useState<CropperProps['objectFit']>('contain');
  const space = useRef<HTMLDivElement>(null);
  const zoomLabelId = useId();

  /** "contain" reduces large pictures but leaves small ones as they are, too small to be framed. */
  function enlarge({ width, height }: MediaSize) {
    const { clientWidth = 0, clientHeight = 0 } = space.current ?? {};
    if (width >= clientWidth || height >= clientHeight) return;
    setFit(width / height > clientWidth / clientHeight ? 'horizontal-cover' : 'vertical-cover');
  }

  return (
    <>
      <Stack direction={{ xs: 'column', sm: 'row' }} spacing={{ xs: 2, sm: 3 }} sx={{ alignItems: 'center' }}>
        <Box
          ref={space}
          sx={{
            position: 'relative',
            flex: { sm: 1 },
            width: '100%',
            height: { xs: 300, sm: 400 },
            overflow: 'hidden',
            borderRadius: 1,
            bgcolor: 'grey.900',
            // around the frame there may be no room, and behind it any colour
            '& [role=group]:focus-visible': {
              border: '3px solid #fff',
              outline: '3px solid',
              outlineColor: 'primary.main',
              outlineOffset: -6,
            },
          }}
        >
          <Cropper
            image={sourceUrl}
            aspect={1}
            objectFit={fit}
            onMediaLoaded={enlarge}
            crop={position}
            zoom={zoom}
            maxZoom={MAX_ZOOM}
            keyboardStep={10}
            cropperProps={{ role: 'group', 'aria-label': 'Enquadramento: mova a imagem com as setas' }}
            onCropChange={setPosition}
            onZoomChange={setZoom}
            onCropAreaChange={setPart}
            onCropComplete={(_part, area) => onFrame(area)}
          />
        </Box>
        <Stack spacing={1} sx={{ alignItems: 'center' }}>
          <Typography variant="caption" color="textSecondary">
            Prévia do avatar
          </Typography>
          <RoundPreview sourceUrl={sourceUrl} part={part} />
        </Stack>
      </Stack>
      <Stack direction="row" spacing={2} sx={{ alignItems: 'center', px: 1 }}>
        <Typography id={zoomLabelId}>Zoom</Typography>
        <Slider
          aria-labelledby={zoomLabelId}
          min={1}
          max={MAX_ZOOM}
          step={0.05}
          value={zoom}
          onChange={(_event, value) => setZoom(value)}
        />
      </Stack>
    </>
  );
}

/**
 * The same picture, moved behind a round window. Nothing is computed for it, so it follows every move however
 * large the photo is.
 */
function RoundPreview({ sourceUrl, part }: { sourceUrl: string; part: CropArea | null }) {
  const placed: CSSProperties | null = part && {
    position: 'absolute',
    width: `${10_000 / part.width}%`,
    height: `${10_000 / part.height}%`,
    left: `${(-100 * part.x) / part.width}%`,
    top: `${(-100 * part.y) / part.height}%`,
  };
  return (
    <Box
      role="img"
      aria-label="Prévia circular da foto"
      sx={{
        position: 'relative',
        width: 112,
        height: 112,
        overflow: 'hidden',
        borderRadius: '50%',
        bgcolor: 'grey.300',
      }}
    >
      {placed && <img src={sourceUrl} alt="" style={placed} />}
    </Box>
  );
}
