/*
 * Renders classifications as coloured chips whose text is kept legible by `getReadableChipColors`.
 * The list first settles how many chips to show, from its measured width or from `maxVisible`, and
 * then splits the items at that index. The look props go on to each chip, while the counter takes
 * only size and compactness from them.
 */
import { Chip, type ChipProps, Stack, Tooltip, Typography } from '@mui/material';
import { alpha } from '@mui/material/styles';
import type { ReactNode } from 'react';
import type { TargetClassification } from '../../../../client/records/target';
import { useElementWidth } from '../useElementWidth';
import { CHIP_GAP, countFittingChips, getReadableChipColors, validHexColor } from './classifications';

interface ChipLook {
  size?: ChipProps['size'];
  variant?: ChipProps['variant'];
  compact?: boolean;
}

/**
 * The 130 pixels equal the upper limit in `classificationChipWidth`, so change both together, or
 * long names upset the count of fitting chips.
 */
const COMPACT = { height: 20, fontSize: '0.75rem', maxWidth: 130 };

interface ClassificationChipProps extends ChipLook {
  item: TargetClassification;
  onDelete?: (item: TargetClassification) => void;
}

export function ClassificationChip({
  item,
  size = 'small',
  variant = 'filled',
  compact = false,
  onDelete,
}: ClassificationChipProps) {
  // An invalid `cor` falls back to the default colour. Only text and background are adjusted for
  // contrast; the border keeps the chosen colour.
  const { background, text } = getReadableChipColors(item.cor, variant === 'filled');
  return (
    <Chip
      label={item.nome}
      title={item.nome}
      size={size}
      variant={variant}
      onDelete={onDelete && (() => onDelete(item))}
      sx={{
        minWidth: 0,
        color: text,
        bgcolor: background,
        border: `1px solid ${validHexColor(item.cor)}`,
        '& .MuiChip-deleteIcon, & .MuiChip-deleteIcon:hover': { color: alpha(text, 0.85) },
        ...(compact && COMPACT),
      }}
    />
  );
}

interface ClassificationChipsProps extends ChipLook {
  classifications: TargetClassification[];
  emptyLabel?: ReactNode;
  maxVisible?: number;
  /** Shows as many chips as fit, in place of `maxVisible`. */
  adaptive?: boolean;
  /** Continues on the next line if one is full. */
  wraps?: boolean;
  onDelete?: (item: TargetClassification) => void;
}

/** Classifications in one line. Those that don't fit are counted, and listed in a tooltip. */
export function ClassificationChips({
  classifications,
  emptyLabel = '—',
  maxVisible = classifications.length,
  adaptive = false,
  wraps = false,
  onDelete,
  ...look
}: ClassificationChipsProps) {
  // Stays above the early return, as hooks must run in the same order on every render.
  const [container, width] = useElementWidth();
  if (classifications.length === 0) {
    // Anything but a string is returned unstyled, so null shows nothing at all.
    if (typeof emptyLabel !== 'string') return emptyLabel;
    return (
      <Typography variant="caption" color="textSecondary">
        {emptyLabel}
      </Typography>
    );
  }

  const names = classifications.map((item) => item.nome);
  // Until a width is known, `maxVisible` applies. Example: three compact chips with four-letter
  // names take 46 pixels each, 146 with gaps. In 140 pixels, two chips and the counter end at 132,
  // so one name is hidden.
  const shown =
    adaptive && width !== null ? countFittingChips(names, width, look.compact ?? false) : maxVisible;
  const hidden = names.slice(shown);
  return (
    <Stack
      ref={adaptive ? container : undefined}
      direction="row"
      spacing={`${CHIP_GAP}px`}
      useFlexGap
      sx={{ minWidth: 0, flexWrap: wraps ? 'wrap' : 'nowrap' }}
    >
      {classifications.slice(0, shown).map((item) => (
        <ClassificationChip key={item.id} item={item} onDelete={onDelete} {...look} />
      ))}
      {hidden.length > 0 && (
        <Tooltip title={hidden.join(', ')}>
          <Chip
            tabIndex={0}
            size={look.size ?? 'small'}
            variant="outlined"
            label={`+${hidden.length}`}
            sx={{ flexShrink: 0, ...(look.compact && COMPACT) }}
          />
        </Tooltip>
      )}
    </Stack>
  );
}
