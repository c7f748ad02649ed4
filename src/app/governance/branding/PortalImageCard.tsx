/*
 * Renders one branding image with its preview, its limits and the buttons to change it. The
 * visible button forwards its click to a file input through a ref, and the picked file goes to the
 * parent, which does the saving. The card has no state of its own: the texts depend on `kind`, and
 * the progress and locking come in as props.
 */
import { Box, Button, Paper, Stack, Typography } from '@mui/material';
import { useRef } from 'react';
import type { BrandingKind } from '../../core/branding/brandingCache';
import { PortalLogo } from '../../core/branding/PortalLogoBox';
import { FileChooser } from '../../core/widgets/forms/fields/FileChooser';
import { PORTAL_IMAGES } from './portalImages';

interface PortalImageCardProps {
  kind: BrandingKind;
  portalId: string;
  /** Undefined while loading. */
  isSet: boolean | undefined;
  /**
   * Changes only the button's text; `disabled` is what prevents clicks.
   */
  isUploading: boolean;
  /**
   * Set on both cards while either image is uploading, so two uploads can't overlap.
   */
  disabled: boolean;
  /**
   * Called with the first file picked, and not at all if the selection is empty.
   */
  onChoose: (image: File) => void;
  onRemove: () => void;
}

/** Shows the Portal's logo or icon, with buttons to replace and remove it. */
export function PortalImageCard(props: PortalImageCardProps) {
  const { kind, portalId, isSet, isUploading, disabled, onChoose, onRemove } = props;
  // `add` and `replace` are alternatives for one button. While `isSet` is undefined that button is
  // disabled, as it isn't known yet which of them applies.
  const { title, use, limits, variant, height, add, replace } = PORTAL_IMAGES[kind];
  const picker = useRef<HTMLInputElement>(null);
  return (
    <Paper
      component="section"
      aria-label={title}
      variant="outlined"
      // gets the focus when the "remove" button disappears
      tabIndex={-1}
      sx={{ p: { xs: 2, sm: 3 } }}
    >
      <Typography component="h2" variant="h6">
        {title}
      </Typography>
      <Typography variant="body2" color="textSecondary">
        {use}
      </Typography>
      <Box sx={PREVIEW_STYLES}>
        <PortalLogo empresaId={portalId} variant={variant} height={height} />
      </Box>
      <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', mb: 1 }}>
        <Button
          variant={kind === 'logo' ? 'contained' : 'outlined'}
          disabled={disabled || isSet === undefined}
          onClick={() => picker.current?.click()}
        >
          {isUploading ? 'Processando...' : isSet ? replace : add}
        </Button>
        {isSet && (
          <Button color="error" disabled={disabled} onClick={onRemove}>
            Remover
          </Button>
        )}
      </Stack>
      <FileChooser
        ref={picker}
        aria-label={title}
        accept="image/jpeg,image/png,image/webp"
        onPick={([image]) => image && onChoose(image)}
      />
      <Typography variant="caption" color="textSecondary">
        {limits}
      </Typography>
    </Paper>
  );
}

/**
 * The minimum height exceeds both preview heights, 132 and 96 pixels, so the frame doesn't shrink
 * around the smaller icon.
 */
const PREVIEW_STYLES = {
  display: 'grid',
  placeItems: 'center',
  minHeight: 150,
  my: 2,
  p: 1,
  border: 1,
  borderColor: 'divider',
  borderRadius: 1,
};
