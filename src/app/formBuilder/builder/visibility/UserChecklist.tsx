/*
 * Narrows the offered users by a search text and shows the matches as a checklist. The search text
 * lives here, while the selection belongs to the parent, so searching doesn't alter who is
 * selected.
 */
import { Box, TextField, Typography } from '@mui/material';
import { useMemo, useState } from 'react';
import type { VisibilityUserOption } from '../../../../form/authoring/records';
import { createTextSearch } from '../../../../text/textSearch';
import { Checklist } from './Checklist';

interface UserChecklistProps {
  people: VisibilityUserOption[];
  /**
   * Ids of all selected users, also of those that the search hides.
   */
  chosen: string[];
  onChange: (chosen: string[]) => void;
}

/**
 * Built once for the module, as the searched fields don't depend on props. Calling it with a text
 * returns the predicate for `filter`.
 */
const matchUser = createTextSearch(({ codigo_identificacao, nome, email }: VisibilityUserOption) => [
  codigo_identificacao,
  nome,
  email,
]);

/**
 * `list` carries `chosen` and `onChange` unchanged to the checklist.
 */
export function UserChecklist({ people, ...list }: UserChecklistProps) {
  // Starts empty again whenever the user selects another visibility type and returns, because that
  // unmounts this component.
  const [searched, setSearched] = useState('');
  const found = useMemo(() => people.filter(matchUser(searched)), [people, searched]);
  return (
    <>
      <TextField
        fullWidth
        size="small"
        autoComplete="off"
        placeholder="Buscar por código, nome ou e-mail..."
        value={searched}
        onChange={({ target }) => setSearched(target.value)}
        slotProps={{ htmlInput: { 'aria-label': 'Buscar usuários' } }}
      />
      <Checklist
        {...list}
        label="Usuários do Portal"
        rows={found}
        rowKey={({ id }) => id}
        emptyText="Nenhum usuário encontrado."
      >
        {({ codigo_identificacao, nome, email }) => (
          <Box component="span">
            {[codigo_identificacao, nome].filter(Boolean).join(' - ')}
            {email && (
              <Typography component="span" variant="body2" color="textSecondary" sx={{ display: 'block' }}>
                {email}
              </Typography>
            )}
          </Box>
        )}
      </Checklist>
    </>
  );
}
