import ChevronLeftIcon from '@mui/icons-material/ChevronLeft';
import ChevronRightIcon from '@mui/icons-material/ChevronRight';
import { Box, ButtonBase } from '@mui/material';
import type { ReactNode } from 'react';
import { ActionButton } from '../../widgets/ActionButton';

interface PreviousNextButtonProps {
  label: string;
  side: 'left' | 'right';
  onClick: () => void;
}

/** Button for the previous or next image. Lies over the photo, so it has a dark background for contrast. */
export function PreviousNextButton({ label, side, onClick }: PreviousNextButtonProps) {
  const icon: Record<typeof side, ReactNode> = { left: <ChevronLeftIcon />, right: <ChevronRightIcon /> };
  return (
    <Box sx={{ position: 'absolute', top: '50%', [side]: 8, transform: 'translateY(-50%)' }}>
      <ActionButton
        color="inherit"
        label={label}
        onClick={onClick}
        sx={{ bgcolor: 'rgb(0 0 0 / 0.7)', '&:hover': { bgcolor: 'common.black' } }}
      >
        {icon[side]}
      </ActionButton>
    </Box>
  );
}

/** Maximum number of dots, which fits in one row on a phone. With more images, the counter in the title is clearer. */
const MAX_DOTS = 12;

interface PaginationDotsProps {
  count: number;
  index: number;
  onChoose: (index: number) => void;
}

export function PaginationDots({ count, index, onChoose }: PaginationDotsProps) {
  if (count > MAX_DOTS) return null;
  return (
    <Box sx={{ display: 'flex', flexWrap: 'wrap', justifyContent: 'center', py: 0.5 }}>
      {Array.from({ length: count }, (_, place) => (
        <ButtonBase
          // biome-ignore lint/suspicious/noArrayIndexKey: dots differ only by their index
          key={place}
          aria-label={`Ir para evidência ${place + 1}`}
          aria-current={place === index}
          onClick={() => onChoose(place)}
          sx={{ p: 1, minWidth: 24 }}
        >
          <Box
            sx={{
              width: place === index ? 24 : 8,
              height: 8,
              borderRadius: 1,
              bgcolor: place === index ? 'common.white' : 'grey.500',
            }}
          />
        </ButtonBase>
      ))}
    </Box>
  );
}
