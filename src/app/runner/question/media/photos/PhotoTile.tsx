/*
 * Draws the frame that saved and pending photos share: the picture or an icon, then an overlay,
 * then the remove button. It holds no state and loads nothing itself; callers pass the URL once
 * they have one.
 */
import CloseIcon from '@mui/icons-material/Close';
import PhotoCameraIcon from '@mui/icons-material/PhotoCamera';
import { Box, IconButton } from '@mui/material';
import type { ReactNode, Ref } from 'react';

interface PhotoTileProps {
  /**
   * Callers use it to observe whether the tile is in view, so it has to reach the outermost
   * element.
   */
  ref: Ref<HTMLElement>;
  /**
   * While undefined, an icon stands in for the picture, unless `children` already fill the tile.
   */
  imageUrl: string | undefined;
  alt: string;
  removeLabel: string;
  /**
   * Affects only the remove button; anything in `children` has to be disabled by the caller.
   */
  disabled: boolean;
  onRemove: () => void;
  /** Leaves room for an error message. */
  isLarge?: boolean;
  /** Drawn over the picture. */
  children?: ReactNode;
}

/** Photo with a button to remove it. Has its size before the picture loads, so that nothing shifts under the finger. */
export function PhotoTile(props: PhotoTileProps) {
  const { ref, imageUrl, alt, removeLabel, disabled, onRemove, isLarge = false, children } = props;
  // The picture is positioned absolutely, so its dimensions never stretch the tile. The height is
  // only a minimum, which lets a long error message grow it. The button comes last in order to lie
  // above both picture and overlay.
  return (
    <Box
      ref={ref}
      sx={{
        position: 'relative',
        display: 'grid',
        width: isLarge ? { xs: 156, sm: 138 } : { xs: 112, sm: 82 },
        minHeight: isLarge ? { xs: 112, sm: 96 } : { xs: 84, sm: 62 },
        borderRadius: 1,
        overflow: 'hidden',
        bgcolor: 'grey.200',
        color: 'text.secondary',
      }}
    >
      {imageUrl && (
        <Box
          component="img"
          src={imageUrl}
          alt={alt}
          sx={{ position: 'absolute', width: 1, height: 1, objectFit: 'cover' }}
        />
      )}
      {!imageUrl && !children && (
        <PhotoCameraIcon titleAccess={alt} sx={{ position: 'absolute', inset: 0, m: 'auto' }} />
      )}
      {children}
      <IconButton
        aria-label={removeLabel}
        disabled={disabled}
        onClick={onRemove}
        sx={{
          position: 'absolute',
          top: 0,
          right: 0,
          p: 0.5,
          alignItems: 'start',
          justifyContent: 'end',
          '&.Mui-disabled': { opacity: 0.4 },
        }}
      >
        <CloseIcon
          sx={{ fontSize: 24, p: 0.25, borderRadius: 1, bgcolor: 'rgb(0 0 0 / 0.75)', color: 'common.white' }}
        />
      </IconButton>
    </Box>
  );
}
