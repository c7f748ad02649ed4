import { ButtonBase } from '@mui/material';
import { WholePicture } from '../media/WholePicture';
import type { IllustrationDecision } from './illustrationAvailability';

/** Props shared by the card, the thumbnail and the comparison of an illustration. */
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

/** Fills its parent, which must have a fixed size so that the page doesn't jump when the image loads. */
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
