import { Box, Chip, type ChipProps, Tab, Tabs } from '@mui/material';
import { memo, type ReactNode, useId, useState } from 'react';
import { useValueHistory } from '../../../core/widgets/useValueHistory';

interface PanelTab {
  label: string;
  count?: number;
  countColor?: ChipProps['color'];
  /** Hides the tab, but keeps what was typed in it. */
  isHidden?: boolean;
  /**
   * What determines the tab's fields, such as the question type. A change re-renders the fields even while the tab is
   * hidden.
   */
  kind?: string;
  content: () => ReactNode;
}

interface PanelTabsProps {
  /** Name of the tab list for screen readers. */
  label: string;
  /** The first tab is open at the start. */
  tabs: Record<string, PanelTab>;
}

/** Mounts a tab's content when it is first opened, and keeps it mounted, so that switching tabs loses no edits. */
export function PanelTabs({ label, tabs }: PanelTabsProps) {
  const id = useId();
  const entries = Object.entries(tabs);
  const offered = entries.filter(([, { isHidden }]) => !isHidden);
  const [first = ''] = offered[0] ?? [];
  const [chosen, setChosen] = useState(first);
  const shown = offered.some(([key]) => key === chosen) ? chosen : first;
  const opened = useValueHistory(shown);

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
                <Chip size="small" color={tab.countColor} label={tab.count} sx={COUNT_CHIP_STYLE} />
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
            // gets the focus when the focused control is removed
            tabIndex={-1}
          >
            <TabContent isShown={key === shown} kind={kind} content={content} />
          </Box>
        ))}
    </>
  );
}

/** Small enough for four tabs to fit into the panel. */
const COUNT_CHIP_STYLE = {
  height: 18,
  '& > .MuiChip-label': { px: 0.75 },
  '.MuiTab-root > &.MuiTab-icon': { ml: 0.5 },
};

interface TabContentProps {
  isShown: boolean;
  kind: string | undefined;
  content: () => ReactNode;
}

/** Skips rendering of hidden tabs, so that typing stays fast. They are updated when opened. */
const TabContent = memo(
  ({ content }: TabContentProps) => content(),
  (before, { isShown, kind }) => !isShown && before.kind === kind,
);
