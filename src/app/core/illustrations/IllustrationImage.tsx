import { ButtonBase } from '@mui/material';
import { WholePicture } from '../media/WholePicture';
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
  const picture = { src: url, alt, onError: onBroken };
  const image =
    fit === 'contain' ? (
      <WholePicture {...picture} />
    ) : (
      <img
        {...picture}
        alt={alt}
        style={{ display: 'block', width: '100%', height: '100%', objectFit: fit }}
      />
    );
  if (!onZoom) return image;
  return (
    <ButtonBase onClick={() => onZoom(url)} sx={{ width: 1, height: 1 }}>
      {image}
    </ButtonBase>
  );
}
