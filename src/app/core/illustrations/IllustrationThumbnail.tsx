/*
 * Draws a small framed preview of an illustration with a tooltip. The frame holds a spinner, the
 * image or a broken-image icon, and `size` sets its measures and whether the image is cropped to
 * fill it.
 */
import BrokenImageIcon from '@mui/icons-material/BrokenImageOutlined';
import { Box, CircularProgress, Tooltip } from '@mui/material';
import { IllustrationImage, type IllustrationViewProps } from './IllustrationImage';

export type IllustrationThumbnailSize = 'compact' | 'gallery';

/**
 * In `sx`, a width of 1 means 100%, while larger numbers are pixels. The gallery frame thus fills
 * a narrow screen and is 210 pixels wide from `sm` on. Each height is fixed because the image
 * takes its size from the frame.
 */
const FRAMES = {
  compact: { width: 96, height: 72, border: 1 },
  gallery: { width: { xs: 1, sm: 210 }, height: { xs: 148, sm: 144 }, border: '1px dashed' },
};

export function IllustrationThumbnail(props: IllustrationViewProps & { size: IllustrationThumbnailSize }) {
  const { decision, isLoading, questionTitle, size, onBroken, onZoom } = props;
  // Serves as the tooltip and as the accessible title of the broken-image icon, so both give the
  // same reason.
  const explanation =
    decision.kind === 'image'
      ? 'Ilustração de referência histórica (clique para ampliar)'
      : decision.kind === 'unavailable'
        ? decision.message
        : 'Ilustração histórica indisponível';
  // MUI shows no tooltip for an empty title, which keeps it away during loading. With
  // `describeChild`, the text describes the frame instead of becoming its label.
  return (
    <Tooltip title={isLoading ? '' : explanation} describeChild>
      <Box
        sx={{
          ...FRAMES[size],
          borderColor: 'divider',
          borderRadius: 1,
          overflow: 'hidden',
          flexShrink: 0,
          display: 'grid',
          gridTemplateRows: '100%',
          placeItems: 'center',
          bgcolor: 'grey.100',
        }}
      >
        {isLoading && <CircularProgress size={20} aria-label="Carregando ilustração histórica" />}
        {decision.kind === 'image' && (
          <IllustrationImage
            url={decision.url}
            alt={`Ilustração de referência: ${questionTitle}`}
            fit={size === 'compact' ? 'cover' : 'contain'}
            {...{ onBroken, onZoom }}
          />
        )}
        {!isLoading && decision.kind !== 'image' && (
          <BrokenImageIcon color="action" titleAccess={explanation} />
        )}
      </Box>
    </Tooltip>
  );
}
