import AddIcon from '@mui/icons-material/Add';
import { Button, Stack, Typography } from '@mui/material';
import { useEffect, useRef } from 'react';

interface ListHeadProps {
  title: string;
  addText: string;
  canAdd: boolean;
  /** What is added is being written. */
  isAdding: boolean;
  onAdd: () => void;
}

export function ListHead({ title, addText, canAdd, isAdding, onAdd }: ListHeadProps) {
  const button = useRef<HTMLButtonElement>(null);
  // whoever has added one often wants another
  useEffect(() => (isAdding ? () => button.current?.focus() : undefined), [isAdding]);

  return (
    <Stack
      direction="row"
      // the second click of a double click would take the focus from the field that has opened
      onMouseDown={(event) => event.detail > 1 && event.preventDefault()}
      sx={{ alignItems: 'center', justifyContent: 'space-between' }}
    >
      <Typography variant="subtitle2" component="h3">
        {title}
      </Typography>
      <Button
        ref={button}
        size="small"
        startIcon={<AddIcon />}
        onClick={onAdd}
        // its place is kept: while a change is saved, nothing moves
        sx={{ visibility: canAdd && !isAdding ? undefined : 'hidden' }}
      >
        {addText}
      </Button>
    </Stack>
  );
}
