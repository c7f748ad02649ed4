import ExpandMoreIcon from '@mui/icons-material/ExpandMore';
import { ButtonBase, Card, Collapse, Divider, Stack } from '@mui/material';
import type { ReactNode } from 'react';

export interface CardControl {
  isExpanded: boolean;
  toggle: () => void;
}

interface CollapsibleCardProps {
  testId?: string;
  /** Id of the heading that labels the card for screen readers. */
  headingId?: string;
  contentId?: string;
  header: ReactNode;
  count: number;
  control: CardControl;
  children: ReactNode;
}

/** Cards with more rows expand without an animation, which would take too long. */
const MAX_ANIMATED_ROWS = 30;

/** Card whose content is mounted only while it is expanded, so its state is reset each time. */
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
      <Collapse
        in={isExpanded}
        timeout={count > MAX_ANIMATED_ROWS ? 0 : 'auto'}
        unmountOnExit
        sx={EXPANDING_STYLE}
      >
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
 * Style of the content while it expands. `clip` stops the browser from scrolling to a focused control, which would move
 * the cards under the pointer. The padding makes the first rows visible, so that the virtualised list renders them.
 */
const EXPANDING_STYLE = { '&:not(.MuiCollapse-entered)': { overflow: 'clip', pb: 2 } };
