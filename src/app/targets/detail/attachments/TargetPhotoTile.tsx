/*
 * Shows one stored photo as a tile: a preview that opens it, the name, the creation time and, if
 * allowed, a remove button on top. It holds no state; the section that renders it decides what
 * opening and removing do.
 */
import DeleteOutlinedIcon from '@mui/icons-material/DeleteOutlined';
import ImageIcon from '@mui/icons-material/Image';
import { Box, Tooltip, Typography } from '@mui/material';
import { apiPath } from '../../../../client/apiPath';
import type { TargetAttachment } from '../../../../client/records/target';
import { formatCellValue } from '../../../../text/cells';
import { ProtectedImageButton } from '../../../core/media/ProtectedImageButton';
import { ActionButton } from '../../../core/widgets/ActionButton';

interface TargetPhotoTileProps {
  item: TargetAttachment;
  targetId: string;
  onOpen: () => void;
  /** Undefined if the user lacks the permission. */
  onRemove?: () => void;
  /**
   * Shows the remove button as loading while the removal runs.
   */
  removing: boolean;
}

/**
 * Shared with the full-screen viewer in TargetPhotosSection, so that tile and viewer request the
 * same image.
 */
export function targetPhotoPath(targetId: string, attachmentId: string): string {
  return apiPath`/alvos/${targetId}/anexos/${attachmentId}/visualizar`;
}

export function TargetPhotoTile({ item, targetId, onOpen, onRemove, removing }: TargetPhotoTileProps) {
  // With || an empty name gets the fallback too, which ?? would let through.
  const name = item.nome_original || 'Foto';
  // The image has an empty alt because the button's label already names the photo, and screen
  // readers would otherwise read it twice. The remove button gets the paper colour in its normal,
  // hover and disabled states, so it stays visible on photos of any colour.
  return (
    <Box sx={{ position: 'relative', minWidth: 0 }}>
      <ProtectedImageButton
        path={targetPhotoPath(targetId, item.id)}
        label={`Abrir foto ${name}`}
        alt=""
        fit="cover"
        placeholder={<ImageIcon color="action" />}
        onClick={onOpen}
        sx={{ width: '100%', aspectRatio: '4 / 3' }}
      />
      {onRemove && (
        <Box sx={{ position: 'absolute', top: 4, right: 4 }}>
          <ActionButton
            size="small"
            color="error"
            label={`Remover foto ${name}`}
            tooltip="Remover foto"
            loading={removing}
            onClick={onRemove}
            sx={{ '&, &:hover, &.Mui-disabled': { bgcolor: 'background.paper' } }}
          >
            <DeleteOutlinedIcon fontSize="small" />
          </ActionButton>
        </Box>
      )}
      <Tooltip title={name}>
        <Typography noWrap variant="body2">
          {name}
        </Typography>
      </Tooltip>
      <Typography variant="caption" color="textSecondary">
        {formatCellValue(item.created_at, 'datetime')}
      </Typography>
    </Box>
  );
}
