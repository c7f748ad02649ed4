import { Box, Chip, Tab, Tabs } from '@mui/material';
import type { Theme } from '@mui/material/styles';
import { phrase } from '../../../../text/words/agreement';
import { LOW_WINDOW } from '../../../core/theme';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';

export const TABS_HEIGHT = 49;

/** Id of the element with the selected tab's content. */
export const PANEL_ID = 'secao-do-resultado';

/** Background of the sticky bars, which has to match the page or dialog behind them. */
export const BAR_BACKGROUND = 'var(--result-ground)';
export const getBarBackgroundStyle = (isInDialog: boolean) => ({
  '--result-ground': (theme: Theme) => theme.palette.background[isInDialog ? 'paper' : 'default'],
});

export const getTabId = (key: string) => `aba-${key}`;

export interface TabDefinition {
  label: string;
  /** Undefined until it is loaded. */
  count?: number;
  /** Highlights a count above 0. */
  isCountMarked?: boolean;
}

interface TabsBarProps<Key extends string> {
  tabs: Record<Key, TabDefinition>;
  shown: Key;
  onChoose: (tab: Key) => void;
  /** CSS `top` at which the bar sticks while the content scrolls. */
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
        bgcolor: BAR_BACKGROUND,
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
            id={getTabId(key)}
            aria-controls={PANEL_ID}
            label={tabs[key].label}
            icon={renderCountChip(tabs[key])}
            iconPosition="end"
            sx={{ minHeight: TABS_HEIGHT - 1, minWidth: { xs: 0, sm: 90 }, px: { xs: 1, sm: 2 } }}
          />
        ))}
      </Tabs>
    </Box>
  );
}

/** Not a component: without a count, `Tab` needs undefined, or it reserves space for an icon. */
function renderCountChip({ count, isCountMarked = false }: TabDefinition) {
  if (count === undefined) return undefined;
  return <Chip size="small" color={isCountMarked && count > 0 ? 'primary' : 'default'} label={count} />;
}
