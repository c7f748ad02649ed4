import { Box } from '@mui/material';

interface ColumnHeadsProps {
  /** As the questions below have them. */
  columns: string;
  /** False for a column that isn't there. */
  names: readonly (string | false)[];
}

/** Over questions that stand like the lines of a table; cards have no columns. */
export function ColumnHeads({ columns, names }: ColumnHeadsProps) {
  return (
    <Box
      sx={{
        display: { xs: 'none', md: 'grid' },
        gridTemplateColumns: columns,
        columnGap: 2,
        px: 1.5,
        pb: 0.5,
        typography: 'caption',
      }}
    >
      {names.map((name) => name && <span key={name}>{name}</span>)}
    </Box>
  );
}
