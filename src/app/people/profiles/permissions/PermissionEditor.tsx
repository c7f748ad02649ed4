/*
 * Shows the permission groups as accordions with buttons to open or close them all. Which groups
 * are open is kept here, while the selection itself belongs to the caller and is passed down to
 * each group. Nothing but the loading state appears until the query has data.
 */
import { Button, Stack } from '@mui/material';
import { useState } from 'react';
import { QueryContent } from '../../../core/widgets/loading/QueryContent';
import { PermissionGroupAccordion } from './PermissionGroupAccordion';
import type { PermissionSelection } from './usePermissionSelection';

interface PermissionEditorProps {
  choice: PermissionSelection;
  readOnly?: boolean;
}

/** Checkboxes for all permissions that a profile can grant, in collapsible groups. */
export function PermissionEditor({ choice, readOnly = false }: PermissionEditorProps) {
  const { query, groups } = choice;
  // Names of the open groups; all start closed. The buttons compare its length with the number of
  // groups: with three groups, three names disable the expand button and none disables the
  // collapse button. This needs group names to be unique, as do the React keys.
  const [open, setOpen] = useState<readonly string[]>([]);
  return (
    <QueryContent query={query} loadingText="Carregando permissões...">
      {() => (
        <div>
          <Stack direction="row" sx={{ justifyContent: 'flex-end', alignItems: 'center' }}>
            <Button
              size="small"
              disabled={open.length === groups.length}
              onClick={() => setOpen(groups.map(({ name }) => name))}
            >
              Expandir todos
            </Button>
            <span aria-hidden>·</span>
            <Button size="small" disabled={open.length === 0} onClick={() => setOpen([])}>
              Recolher todos
            </Button>
          </Stack>
          {groups.map((group) => (
            <PermissionGroupAccordion
              key={group.name}
              group={group}
              choice={choice}
              readOnly={readOnly}
              isOpen={open.includes(group.name)}
              onToggle={(isOpen) =>
                setOpen((names) =>
                  isOpen ? [...names, group.name] : names.filter((name) => name !== group.name),
                )
              }
            />
          ))}
        </div>
      )}
    </QueryContent>
  );
}
