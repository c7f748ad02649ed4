import { Box } from '@mui/material';
import { type ComponentProps, useState } from 'react';
import { INK_ON_WHITE } from '../signature/inkOnWhite';

interface FittedImageProps extends ComponentProps<'img'> {
  /** Doesn't enlarge small images. */
  keepsSize?: boolean;
}

/**
 * Shows an image as large as its frame allows, without cropping. The white background makes signatures visible in a
 * dark frame, as they are dark lines on a transparent background.
 */
export function FittedImage({ keepsSize = false, style, ...image }: FittedImageProps) {
  const [size, setSize] = useState<{ width: number; height: number } | null>(null);
  const width = size && [
    '100cqw',
    `${(100 * size.width) / size.height}cqh`,
    ...(keepsSize ? [`${size.width}px`] : []),
  ];
  return (
    <Box
      component="span"
      sx={{ display: 'grid', placeItems: 'center', width: 1, height: 1, containerType: 'size' }}
    >
      {/* biome-ignore lint/a11y/useAltText: callers pass `alt` */}
      <img
        {...image}
        onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) =>
          setSize({ width: naturalWidth, height: naturalHeight })
        }
        style={{
          ...style,
          display: 'block',
          width: width ? `min(${width.join()})` : undefined,
          visibility: width ? undefined : 'hidden',
          backgroundColor: 'white',
          ...INK_ON_WHITE,
        }}
      />
    </Box>
  );
}
