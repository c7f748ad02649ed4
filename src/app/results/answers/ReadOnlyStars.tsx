import StarIcon from '@mui/icons-material/Star';
import StarBorderIcon from '@mui/icons-material/StarBorder';
import { Box } from '@mui/material';

/** Hidden from screen readers, as the text beside the stars says the same. */
export function ReadOnlyStars({ count, max }: { count: number; max: number }) {
  return (
    <Box aria-hidden sx={{ display: 'inline-flex', flexWrap: 'wrap', color: 'primary.main' }}>
      {Array.from({ length: max }, (_, index) => {
        const Star = index < count ? StarIcon : StarBorderIcon;
        // biome-ignore lint/suspicious/noArrayIndexKey: the stars never change their order
        return <Star key={index} fontSize="small" />;
      })}
    </Box>
  );
}
