import AddIcon from '@mui/icons-material/Add';
import { Button, Stack, Typography } from '@mui/material';
import { useEffect, useRef } from 'react';

interface EditableListHeaderProps {
  title: string;
  addText: string;
  canAdd: boolean;
  /** Whether the form for a new entry is open. */
  isAdding: boolean;
  onAdd: () => void;
}

export function EditableListHeader({ title, addText, canAdd, isAdding, onAdd }: EditableListHeaderProps) {
  const button = useRef<HTMLButtonElement>(null);
  // focuses the add button after the form is closed, as users often add several entries
  useEffect(() => (isAdding ? () => button.current?.focus() : undefined), [isAdding]);

  return (
    <Stack
      direction="row"
      // keeps the second click of a double click from taking the focus out of the form that has opened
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
        // hidden instead of removed, so that nothing shifts while a change is saved
        sx={{ visibility: canAdd && !isAdding ? undefined : 'hidden' }}
      >
        {addText}
      </Button>
    </Stack>
  );
}
