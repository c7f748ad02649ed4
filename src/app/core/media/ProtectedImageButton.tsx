import { ButtonBase, CircularProgress } from '@mui/material';
import type { SxProps, Theme } from '@mui/material/styles';
import { type CSSProperties, type ReactNode, useState } from 'react';
import { usePagePrintStatus } from '../widgets/lists/usePagePrintStatus';
import { useProtectedImage } from './useProtectedImage';
import { useViewportVisibility } from './useViewportVisibility';

interface ProtectedImageButtonProps {
  /** Undefined if the image isn't on the server yet. */
  path?: string;
  /** Name of the button for screen readers. */
  label: string;
  alt: string;
  fit: 'cover' | 'contain';
  /** Shown if the image is missing or fails to load. */
  placeholder?: ReactNode;
  onClick: () => void;
  sx: SxProps<Theme>;
}

/** Thumbnail of an image on the server. Opens a larger view when pressed. */
export function ProtectedImageButton(props: ProtectedImageButtonProps) {
  const { path, label, alt, fit, placeholder, onClick, sx } = props;
  const { ref, isVisible } = useViewportVisibility();
  const { isPrinted, wasPrinted } = usePagePrintStatus();
  const [isLoaded, setIsLoaded] = useState(false);
  // with hundreds of images on a page, download only those in view, but keep the ones already loaded
  const { imageUrl, isLoading, isError } = useProtectedImage(path ?? '', {
    enabled: path !== undefined && (isVisible || wasPrinted || isLoaded),
  });
  if (imageUrl && !isLoaded) setIsLoaded(true);
  let content = (isError || !path) && (placeholder ?? alt);
  if (imageUrl) {
    const filling: CSSProperties = { width: '100%', height: '100%', objectFit: fit, display: 'block' };
    content = <img src={imageUrl} alt={alt} style={filling} />;
  } else if (isPrinted && path) {
    content = <span style={{ fontSize: 10, lineHeight: 1.2 }}>Ainda não carregada. Imprima de novo.</span>;
  } else if (isLoading) {
    content = <CircularProgress size={20} />;
  }
  return (
    <ButtonBase
      ref={ref}
      aria-label={label}
      onClick={onClick}
      sx={[
        { border: 1, borderColor: 'divider', borderRadius: 1, overflow: 'hidden', bgcolor: 'grey.100' },
        ...(Array.isArray(sx) ? sx : [sx]),
      ]}
    >
      {content}
    </ButtonBase>
  );
}
