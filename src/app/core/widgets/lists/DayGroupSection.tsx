/*
 * Draws a button as the heading of a group, with the children in a `Collapse` below it. Whether
 * the group is open is the caller's state: a click only calls `onToggle`, and the new `isExpanded`
 * then sets the colours, the arrow, `aria-expanded` and the `Collapse` together. Closed children
 * stay mounted, so code that walks up from a control inside can still reach the content's id and
 * click the heading that names it.
 */
import ExpandMoreIcon from '@mui/icons-material/ExpandMore';
import { Box, ButtonBase, Chip, Collapse, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import type { DayGroup } from '../../../../form/executionLists/dayGroups';
import { countText, formatNumberPtBr } from '../../../../text/numbers';
import { inflect } from '../../../../text/words/agreement';

/**
 * The order matters: both forms are spread into `countText`, and `inflect` gets the first with
 * "selecionada" and the second with "selecionadas".
 */
export type CountedNoun = readonly [singular: string, plural: string];

interface DayGroupSectionProps {
  group: DayGroup<unknown>;
  isExpanded: boolean;
  onToggle: () => void;
  selectedCount?: number;
  /** Singular and plural of what the group contains, for screen readers. */
  noun: CountedNoun;
  children: ReactNode;
}

/** The records of one day, below a heading that expands and collapses them. Lists scroll to the section by its id. */
export function DayGroupSection(props: DayGroupSectionProps) {
  const { group, isExpanded, onToggle, selectedCount = 0, noun, children } = props;
  const { key, label, items } = group;
  // The key must be unique on the page, as the heading and the content refer to each other by
  // these ids.
  const headerId = `group-header-${key}`;
  const contentId = `group-content-${key}`;
  // As `aria-label`, this replaces the button's visible text for screen readers, so it has to
  // repeat the label and the counts. With nothing selected the second entry is `false`, and is
  // filtered out before joining so that no stray comma remains.
  const spoken = [
    `${label}, ${countText(items.length, ...noun)}`,
    selectedCount > 0 &&
      countText(selectedCount, inflect('selecionada', noun[0]), inflect('selecionadas', noun[1])),
  ];
  return (
    <Box id={`group-section-${key}`} sx={{ width: '100%' }}>
      <ButtonBase
        id={headerId}
        aria-controls={contentId}
        aria-expanded={isExpanded}
        aria-label={spoken.filter(Boolean).join(', ')}
        onClick={onToggle}
        sx={{
          width: '100%',
          minHeight: 44,
          px: 1.5,
          gap: 1,
          border: 1,
          borderRadius: 1,
          borderColor: isExpanded ? 'primary.main' : 'divider',
          bgcolor: isExpanded ? 'action.selected' : 'background.paper',
        }}
      >
        <Typography component="span" sx={{ fontWeight: 700 }}>
          {label}
        </Typography>
        <Typography component="span" color="textSecondary">
          ({formatNumberPtBr(items.length)})
        </Typography>
        {selectedCount > 0 && <Chip size="small" color="primary" label={`${selectedCount} sel.`} />}
        <ExpandMoreIcon
          sx={{
            ml: 'auto',
            transition: 'transform 200ms',
            transform: isExpanded ? 'rotate(180deg)' : 'none',
          }}
        />
      </ButtonBase>
      <Collapse in={isExpanded}>
        <Box id={contentId} role="region" aria-labelledby={headerId} sx={{ pt: 1 }}>
          {children}
        </Box>
      </Collapse>
    </Box>
  );
}
