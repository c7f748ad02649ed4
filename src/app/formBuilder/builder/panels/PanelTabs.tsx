import { Box, Chip, type ChipProps, Tab, Tabs } from '@mui/material';
import { memo, type ReactNode, useId, useState } from 'react';
import { useSeenValues } from '../../../core/widgets/useSeenValues';

interface PanelTab {
  label: string;
  count?: number;
  countColor?: ChipProps['color'];
  /** Out of reach for now. What was begun there is kept all the same. */
  isHidden?: boolean;
  /** Decides which fields there are: with another one they are drawn anew, also out of sight. */
  kind?: string;
  content: () => ReactNode;
}

interface PanelTabsProps {
  /** What the tabs divide, for those who can't see it. */
  label: string;
  /** The first one opens. */
  tabs: Record<string, PanelTab>;
}

/** What a tab holds is made when it is first looked at, and stays from then on: a look at another loses no edit. */
export function PanelTabs({ label, tabs }: PanelTabsProps) {
  const id = useId();
  const entries = Object.entries(tabs);
  const offered = entries.filter(([, { isHidden }]) => !isHidden);
  const [first = ''] = offered[0] ?? [];
  const [chosen, setChosen] = useState(first);
  const shown = offered.some(([key]) => key === chosen) ? chosen : first;
  const opened = useSeenValues(shown);

  return (
    <>
      <Tabs
        value={shown}
        onChange={(_event, key: string) => setChosen(key)}
        variant="scrollable"
        scrollButtons={false}
        aria-label={label}
        sx={{ borderBottom: 1, borderColor: 'divider', mb: 2, minHeight: 44 }}
      >
        {offered.map(([key, tab]) => (
          <Tab
            key={key}
            value={key}
            id={`${id}-${key}-tab`}
            aria-controls={`${id}-${key}`}
            label={tab.label}
            icon={
              tab.count === undefined ? undefined : (
                <Chip size="small" color={tab.countColor} label={tab.count} sx={SMALL_COUNT} />
              )
            }
            iconPosition="end"
            sx={{ minWidth: 0, minHeight: 44, px: 0.875, fontSize: '0.8125rem' }}
          />
        ))}
      </Tabs>
      {entries
        .filter(([key]) => opened.includes(key))
        .map(([key, { kind, content }]) => (
          <Box
            key={key}
            role="tabpanel"
            id={`${id}-${key}`}
            aria-labelledby={`${id}-${key}-tab`}
            hidden={key !== shown}
            // takes the focus when the control that had it is gone
            tabIndex={-1}
          >
            <TabContent isShown={key === shown} kind={kind} content={content} />
          </Box>
        ))}
    </>
  );
}

/** Beside the form, four tabs just fit next to each other. */
const SMALL_COUNT = {
  height: 18,
  '& > .MuiChip-label': { px: 0.75 },
  '.MuiTab-root > &.MuiTab-icon': { ml: 0.5 },
};

interface TabContentProps {
  isShown: boolean;
  kind: string | undefined;
  content: () => ReactNode;
}

/** Typing in one tab doesn't wait for the others, which catch up when they are looked at. */
const TabContent = memo(
  ({ content }: TabContentProps) => content(),
  (before, { isShown, kind }) => !isShown && before.kind === kind,
);
