import { Box, Chip, Tab, Tabs } from '@mui/material';
import type { Theme } from '@mui/material/styles';
import { phrase } from '../../../../text/words/agreement';
import { LOW_WINDOW } from '../../../core/theme';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';

export const TABS_HEIGHT = 49;

/** Of the element that holds what the chosen tab shows. */
export const PANEL_ID = 'secao-do-resultado';

/** What rests over the scrolled content has the colour that lies under it: the page's, or a dialog's. */
export const GROUND = 'var(--result-ground)';
export const groundStyle = (isInDialog: boolean) => ({
  '--result-ground': (theme: Theme) => theme.palette.background[isInDialog ? 'paper' : 'default'],
});

export const tabId = (key: string) => `aba-${key}`;

export interface ShownTab {
  label: string;
  /** Undefined while nobody knows. */
  count?: number;
  /** Makes any count above 0 stand out. */
  isCountMarked?: boolean;
}

interface TabsBarProps<Key extends string> {
  tabs: Record<Key, ShownTab>;
  shown: Key;
  onChoose: (tab: Key) => void;
  /** Where it rests while its content is scrolled. */
  top: string | Record<string, string>;
}

export function TabsBar<Key extends string>({ tabs, shown, onChoose, top }: TabsBarProps<Key>) {
  const { execution } = usePortalWords();
  return (
    <Box
      data-testid="execution-sticky-tabs-bar"
      sx={{
        position: 'sticky',
        top,
        zIndex: 3,
        bgcolor: GROUND,
        borderBottom: 1,
        borderColor: 'divider',
        [LOW_WINDOW]: { position: 'static' },
      }}
    >
      <Tabs
        value={shown}
        onChange={(_event, chosen: Key) => onChoose(chosen)}
        variant="scrollable"
        aria-label={`Seções do resultado ${phrase('da', execution)}`}
        data-testid="execution-detail-tabs"
        sx={{ minHeight: TABS_HEIGHT - 1 }}
      >
        {(Object.keys(tabs) as Key[]).map((key) => (
          <Tab
            key={key}
            value={key}
            id={tabId(key)}
            aria-controls={PANEL_ID}
            label={tabs[key].label}
            icon={countChip(tabs[key])}
            iconPosition="end"
            sx={{ minHeight: TABS_HEIGHT - 1, minWidth: { xs: 0, sm: 90 }, px: { xs: 1, sm: 2 } }}
          />
        ))}
      </Tabs>
    </Box>
  );
}

/** No component: a tab gives its icon the room that it needs. */
function countChip({ count, isCountMarked = false }: ShownTab) {
  if (count === undefined) return undefined;
  return <Chip size="small" color={isCountMarked && count > 0 ? 'primary' : 'default'} label={count} />;
}
