import { ButtonBase, CircularProgress } from '@mui/material';
import type { SxProps, Theme } from '@mui/material/styles';
import { type CSSProperties, type ReactNode, useState } from 'react';
import { usePrinting } from '../widgets/lists/usePrinting';
import { useOwnedImage } from './useOwnedImage';
import { useViewportVisibility } from './useViewportVisibility';

interface OwnedImageButtonProps {
  /** Absent while the server has no such image. */
  path?: string;
  /** What a press does. */
  label: string;
  alt: string;
  fit: 'cover' | 'contain';
  /** Stands in when there is no image to be had. */
  placeholder?: ReactNode;
  onClick: () => void;
  sx: SxProps<Theme>;
}

/** A small image of the server's that opens something larger. */
export function OwnedImageButton(props: OwnedImageButtonProps) {
  const { path, label, alt, fit, placeholder, onClick, sx } = props;
  const { ref, isVisible } = useViewportVisibility();
  const { isPrinted, wasPrinted } = usePrinting();
  const [isLoaded, setIsLoaded] = useState(false);
  // there may be hundreds: one that is scrolled past makes way for what people wait for, and none is fetched twice
  const { imageUrl, isLoading, isError } = useOwnedImage(path ?? '', {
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
