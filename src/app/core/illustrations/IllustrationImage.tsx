import { ButtonBase } from '@mui/material';
import type { CSSProperties } from 'react';
import type { IllustrationDecision } from './illustrationAvailability';

/** What every way to show the picture is told. */
export interface ShownIllustration {
  decision: IllustrationDecision;
  isLoading: boolean;
  questionTitle: string;
  onBroken: () => void;
  onZoom?: (url: string) => void;
}

interface IllustrationImageProps {
  url: string;
  alt: string;
  fit: 'cover' | 'contain';
  onBroken: () => void;
  onZoom?: (url: string) => void;
}

/** Fills the frame around it, which has its size before the picture comes. */
export function IllustrationImage({ url, alt, fit, onBroken, onZoom }: IllustrationImageProps) {
  const image = <img src={url} alt={alt} onError={onBroken} style={{ ...FILLING, objectFit: fit }} />;
  if (!onZoom) return image;
  return (
    <ButtonBase onClick={() => onZoom(url)} sx={{ width: 1, height: 1 }}>
      {image}
    </ButtonBase>
  );
}

const FILLING: CSSProperties = { display: 'block', width: '100%', height: '100%' };
