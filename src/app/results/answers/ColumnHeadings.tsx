import { Box } from '@mui/material';

interface ColumnHeadingsProps {
  /** The `gridTemplateColumns` of the questions below. */
  columns: string;
  /** False for a hidden column. */
  names: readonly (string | false)[];
}

/** Column headings above the questions. Hidden on narrow screens, where questions are cards. */
export function ColumnHeadings({ columns, names }: ColumnHeadingsProps) {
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
