import AddIcon from '@mui/icons-material/Add';
import { Button, Stack, Typography } from '@mui/material';

interface ListHeadProps {
  title: string;
  addText: string;
  canAdd: boolean;
  onAdd: () => void;
}

export function ListHead({ title, addText, canAdd, onAdd }: ListHeadProps) {
  return (
    <Stack direction="row" sx={{ alignItems: 'center', justifyContent: 'space-between' }}>
      <Typography variant="subtitle2" component="h3">
        {title}
      </Typography>
      <Button
        size="small"
        startIcon={<AddIcon />}
        onClick={onAdd}
        // its place is kept: while a change is saved, nothing moves
        sx={{ visibility: canAdd ? undefined : 'hidden' }}
      >
        {addText}
      </Button>
    </Stack>
  );
}
