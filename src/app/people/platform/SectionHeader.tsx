/*
 * Renders a section's heading with a count below it and an add button opposite. It keeps no state:
 * the caller supplies the count as finished text, already in singular or plural, and is told of a
 * click through onAction.
 */
import AddIcon from '@mui/icons-material/Add';
import { Box, Button, Stack, Typography } from '@mui/material';

interface SectionHeaderProps {
  title: string;
  count: string;
  actionText: string;
  onAction: () => void;
}

export function SectionHeader({ title, count, actionText, onAction }: SectionHeaderProps) {
  return (
    <Stack
      direction="row"
      spacing={2}
      sx={{ alignItems: 'center', justifyContent: 'space-between', mb: 1.5 }}
    >
      <Box>
        <Typography component="h2" variant="h6">
          {title}
        </Typography>
        <Typography variant="body2" color="textSecondary">
          {count}
        </Typography>
      </Box>
      <Button variant="contained" startIcon={<AddIcon />} onClick={onAction}>
        {actionText}
      </Button>
    </Stack>
  );
}
