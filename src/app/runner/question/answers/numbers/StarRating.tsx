import StarIcon from '@mui/icons-material/Star';
import StarBorderIcon from '@mui/icons-material/StarBorder';
import { styled } from '@mui/material/styles';

interface StarRatingProps {
  name: string;
  labelledBy: string;
  /** 0 for none. */
  value: number;
  max: number;
  disabled: boolean;
  onChange: (value: number) => void;
}

/** Whole stars, each as large as a thumb in a glove. More than a phone is wide go into a second row. */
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
  // in line with the text around it
  marginLeft: -7,
  color: theme.palette.primary.main,
  '&[data-disabled]': { color: theme.palette.text.secondary },
  '& label': { position: 'relative', display: 'grid', placeItems: 'center', width: 48, height: 48 },
  '& svg': { fontSize: 38 },
  // over the whole star, so that the focus ring shows which one it is
  '& input': { position: 'absolute', inset: 0, width: '100%', height: '100%', margin: 0, appearance: 'none' },
  '&:not([data-disabled]) input': { cursor: 'pointer' },
}));
