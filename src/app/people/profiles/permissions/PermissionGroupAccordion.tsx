/*
 * Shows one group of permissions as a collapsible section, with a checkbox per permission and, for
 * groups of two or more, a checkbox for the whole group. It keeps no state of its own: the parent
 * decides whether the section is open, and the selection comes from `usePermissionSelection`. A
 * click computes a new selection from the current one with `togglePermission` or
 * `togglePermissionGroup` and hands it to `select`, after which the new selection comes back
 * through the props.
 */
import ExpandMoreIcon from '@mui/icons-material/ExpandMore';
import InfoIcon from '@mui/icons-material/InfoOutlined';
import {
  Accordion,
  AccordionDetails,
  AccordionSummary,
  Box,
  Checkbox,
  FormControlLabel,
  IconButton,
  Stack,
  Tooltip,
  Typography,
} from '@mui/material';
import { inflect } from '../../../../text/words/agreement';
import { togglePermission, togglePermissionGroup } from './permissionSelection';
import type { PermissionGroup } from './permissionTexts';
import type { PermissionSelection } from './usePermissionSelection';

interface PermissionGroupAccordionProps {
  group: PermissionGroup;
  choice: PermissionSelection;
  /**
   * Disables the checkboxes only. The section can still be opened and the tooltips can still be
   * read.
   */
  readOnly: boolean;
  isOpen: boolean;
  onToggle: (isOpen: boolean) => void;
}

export function PermissionGroupAccordion(props: PermissionGroupAccordionProps) {
  const { group, choice, readOnly, isOpen, onToggle } = props;
  const { name, codes } = group;
  const { selection, select, nameOf, explanations } = choice;
  // The selection spans all groups, so only this group's codes are counted. With 2 of 6 selected,
  // the heading reads "2 de 6" and the group's checkbox is indeterminate; it is checked at 6 and
  // empty at 0.
  const count = codes.filter((code) => selection.includes(code)).length;
  return (
    <Accordion
      variant="outlined"
      disableGutters
      expanded={isOpen}
      onChange={(_, opened) => onToggle(opened)}
      slotProps={{ transition: { unmountOnExit: true } }}
    >
      {/* not inside the heading's button, where the checkbox couldn't be reached by keyboard */}
      <Stack direction="row" sx={{ alignItems: 'center' }}>
        <AccordionSummary expandIcon={<ExpandMoreIcon />} sx={SUMMARY}>
          <Typography component="span" sx={{ fontWeight: 700 }}>
            {name} · {count} de {codes.length}
          </Typography>
        </AccordionSummary>
        {codes.length > 1 && (
          <FormControlLabel
            label={inflect('Selecionar todas', name)}
            disabled={readOnly}
            sx={{
              mx: 1,
              flexShrink: 0,
              '& .MuiFormControlLabel-label': { display: { xs: 'none', sm: 'inline' } },
            }}
            control={
              <Checkbox
                size="small"
                checked={count === codes.length}
                indeterminate={count > 0 && count < codes.length}
                onChange={() => select(togglePermissionGroup(selection, codes))}
                slotProps={{ input: { 'aria-label': `${inflect('Selecionar todas', name)} — ${name}` } }}
              />
            }
          />
        )}
      </Stack>
      <AccordionDetails
        sx={{ display: 'grid', gridTemplateColumns: { md: '1fr 1fr' }, columnGap: 2, alignItems: 'start' }}
      >
        {codes.map((code) => (
          <Box key={code} sx={{ display: 'flex', alignItems: 'center' }}>
            <FormControlLabel
              label={nameOf(code)}
              disabled={readOnly}
              sx={{ mr: 0 }}
              control={
                <Checkbox
                  size="small"
                  checked={selection.includes(code)}
                  onChange={() => select(togglePermission(selection, code))}
                />
              }
            />
            {explanations[code] && <PermissionTooltip name={nameOf(code)} text={explanations[code]} />}
          </Box>
        ))}
      </AccordionDetails>
    </Accordion>
  );
}

/**
 * The reversed row puts the expand icon before the name. The summary takes the free width, which
 * moves the group's checkbox to the end of the row, and `minWidth: 0` lets long names shrink.
 */
const SUMMARY = { flex: 1, minWidth: 0, flexDirection: 'row-reverse', gap: 1 };

/** Tooltip that opens without delay on touch screens, which have no hover. */
function PermissionTooltip({ name, text }: { name: string; text: string }) {
  // Stays open for 8 seconds after the touch ends, to leave time for reading. The button has only
  // an icon, so its label names the permission for screen readers.
  return (
    <Tooltip arrow title={text} enterTouchDelay={0} leaveTouchDelay={8000}>
      <IconButton size="small" aria-label={`Informações sobre ${name}`}>
        <InfoIcon fontSize="small" />
      </IconButton>
    </Tooltip>
  );
}
