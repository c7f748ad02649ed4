import StarIcon from '@mui/icons-material/Star';
import StarBorderIcon from '@mui/icons-material/StarBorder';
import { styled } from '@mui/material/styles';

interface StarRatingProps {
  name: string;
  labelledBy: string;
  /** Number of chosen stars; 0 for none. */
  value: number;
  max: number;
  disabled: boolean;
  onChange: (value: number) => void;
}

/** Whole stars only, each large enough for a thumb in a glove. On narrow phones they wrap into a second row. */
export function StarRating({ name, labelledBy, value, max, disabled, onChange }: StarRatingProps) {
  return (
    <Stars role="radiogroup" aria-labelledby={labelledBy} data-disabled={disabled || undefined}>
      {Array.from({ length: max }, (_, index) => index + 1).map((count) => (
        <label key={count}>
          <input
            type="radio"
            name={name}
            value={count}
            aria-label={count === 1 ? '1 estrela' : `${count} estrelas`}
            checked={count === value}
            disabled={disabled}
            onChange={() => onChange(count)}
          />
          {count <= value ? <StarIcon aria-hidden /> : <StarBorderIcon aria-hidden />}
        </label>
      ))}
    </Stars>
  );
}

const Stars = styled('div')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  // aligns the first star with the text below
  marginLeft: -7,
  color: theme.palette.primary.main,
  '&[data-disabled]': { color: theme.palette.text.secondary },
  '& label': { position: 'relative', display: 'grid', placeItems: 'center', width: 48, height: 48 },
  '& svg': { fontSize: 38 },
  // covers the whole star, so that the focus ring shows which one it is
  '& input': { position: 'absolute', inset: 0, width: '100%', height: '100%', margin: 0, appearance: 'none' },
  '&:not([data-disabled]) input': { cursor: 'pointer' },
}));
