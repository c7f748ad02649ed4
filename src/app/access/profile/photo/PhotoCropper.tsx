import { Box, Slider, Stack, Typography } from '@mui/material';
import { type CSSProperties, useId, useRef, useState } from 'react';
import Cropper, { type CropperProps, type MediaSize } from 'react-easy-crop';
import type { CropArea } from './profilePhoto';

const MAX_ZOOM = 3;

interface PhotoCropperProps {
  sourceUrl: string;
  /** Called with the selected area after each move or zoom. */
  onCrop: (area: CropArea) => void;
}

/**
 * Lets the user move and zoom a picture below a square frame. Separate from the dialog, so that only this part renders
 * with every move.
 */
export function PhotoCropper({ sourceUrl, onCrop }: PhotoCropperProps) {
  const [position, setPosition] = useState({ x: 0, y: 0 });
  const [zoom, setZoom] = useState(1);
  /** In percent of the picture's width and height. */
  const [cropArea, setCropArea] = useState<CropArea | null>(null);
  const [fit, setFit] = useState<CropperProps['objectFit']>('contain');
  const space = useRef<HTMLDivElement>(null);
  const zoomLabelId = useId();

  /** Enlarges photos that are smaller than the cropper, as `contain` only shrinks large ones. */
  function enlargeSmallPhoto({ width, height }: MediaSize) {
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
            // the focus ring lies inside the frame, as there may be no room around it, and has two colours to be
            // visible on any photo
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
            onMediaLoaded={enlargeSmallPhoto}
            crop={position}
            zoom={zoom}
            maxZoom={MAX_ZOOM}
            keyboardStep={10}
            cropperProps={{ role: 'group', 'aria-label': 'Enquadramento: mova a imagem com as setas' }}
            onCropChange={setPosition}
            onZoomChange={setZoom}
            onCropAreaChange={setCropArea}
            onCropComplete={(_part, area) => onCrop(area)}
          />
        </Box>
        <Stack spacing={1} sx={{ alignItems: 'center' }}>
          <Typography variant="caption" color="textSecondary">
            Prévia do avatar
          </Typography>
          <AvatarPreview sourceUrl={sourceUrl} cropArea={cropArea} />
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
 * Shows the selected area in a circle by moving and scaling the same picture with CSS, which is fast even for large
 * photos.
 */
function AvatarPreview({ sourceUrl, cropArea }: { sourceUrl: string; cropArea: CropArea | null }) {
  const placed: CSSProperties | null = cropArea && {
    position: 'absolute',
    width: `${10_000 / cropArea.width}%`,
    height: `${10_000 / cropArea.height}%`,
    left: `${(-100 * cropArea.x) / cropArea.width}%`,
    top: `${(-100 * cropArea.y) / cropArea.height}%`,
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
