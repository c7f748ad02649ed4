import { Button, Stack, Typography } from '@mui/material';

/** Says how many executions or reviews aren't on the map, with a button to the list. */
export function MissingLocationNotice({ text, onShowList }: { text: string; onShowList: () => void }) {
  return (
    <Stack
      direction="row"
      spacing={1}
      sx={{ alignItems: 'center', border: 1, borderColor: 'divider', borderRadius: 1, pl: 1.5 }}
    >
      <Typography variant="body2" sx={{ flex: 1 }}>
        {text}
      </Typography>
      <Button size="small" onClick={onShowList}>
        Ver lista
      </Button>
    </Stack>
  );
}
