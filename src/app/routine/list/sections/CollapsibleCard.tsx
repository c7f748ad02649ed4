import ExpandMoreIcon from '@mui/icons-material/ExpandMore';
import { ButtonBase, Card, Collapse, Divider, Stack } from '@mui/material';
import type { ReactNode } from 'react';

export interface CardControl {
  isExpanded: boolean;
  toggle: () => void;
}

interface CollapsibleCardProps {
  testId?: string;
  /** Of the heading that names the card. */
  headingId?: string;
  contentId?: string;
  header: ReactNode;
  /** How many rows the body holds. */
  count: number;
  control: CardControl;
  children: ReactNode;
}

/** Longer bodies open at once: the animation takes longer the taller they are. */
const LONG = 30;

/** Its body is there only while it is open, and so begins anew each time. */
export function CollapsibleCard(props: CollapsibleCardProps) {
  const { testId, headingId, contentId, header, count, control, children } = props;
  const { isExpanded, toggle } = control;
  return (
    <Card
      variant="outlined"
      component="section"
      aria-labelledby={headingId}
      data-testid={testId}
      sx={{ minWidth: 0, overflow: 'visible' }}
    >
      <ButtonBase
        component="div"
        aria-expanded={isExpanded}
        aria-controls={isExpanded ? contentId : undefined}
        onClick={toggle}
        sx={HEADER}
      >
        <Stack
          direction="row"
          useFlexGap
          spacing={1}
          sx={{ flex: 1, flexWrap: 'wrap', alignItems: 'center' }}
        >
          {header}
        </Stack>
        <ExpandMoreIcon
          sx={{ transition: 'transform 200ms', transform: isExpanded ? 'rotate(180deg)' : 'none' }}
        />
      </ButtonBase>
      <Collapse in={isExpanded} timeout={count > LONG ? 0 : 'auto'} unmountOnExit sx={OPENING}>
        <div id={contentId}>
          <Divider />
          {children}
        </div>
      </Collapse>
    </Card>
  );
}

const HEADER = {
  width: '100%',
  minHeight: 52,
  px: 2,
  py: 1,
  gap: 1,
  textAlign: 'left',
  borderRadius: 1,
  '&:focus-visible': { outline: '2px solid', outlineColor: 'primary.main', outlineOffset: 2 },
};

/**
 * For the body while it opens. Clipped, it can't be scrolled: the browser would do so to show a control in it, and the
 * cards would then slide back from under the pointer. The padding shows the first rows, since a list draws only those
 * that can be seen.
 */
const OPENING = { '&:not(.MuiCollapse-entered)': { overflow: 'clip', pb: 2 } };
