import { Button, Stack } from '@mui/material';
import { useState } from 'react';

/** Shows the first entries of a list, with buttons for more or fewer. */
export function useExpandableList(total: number, first: number, step: number) {
  const [presses, setPresses] = useState(0);
  const shown = Math.min(total, first + presses * step);
  const buttons = (shown < total || presses > 0) && (
    <Stack direction="row" spacing={1}>
      {shown < total && <Button onClick={() => setPresses(presses + 1)}>Ver mais</Button>}
      {presses > 0 && <Button onClick={() => setPresses(0)}>Ver menos</Button>}
    </Stack>
  );
  return { shown, buttons };
}
