import { ButtonBase } from '@mui/material';
import { FittedImage } from '../media/FittedImage';
import type { IllustrationDisplay } from './illustrationDisplay';

/** Props shared by the card, the thumbnail and the comparison of an illustration. */
export interface IllustrationViewProps {
  decision: IllustrationDisplay;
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
      <FittedImage {...picture} />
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
