import MoreVertIcon from '@mui/icons-material/MoreVert';
import {
  Button,
  CircularProgress,
  IconButton,
  ListItemIcon,
  ListItemText,
  MenuItem,
  type SvgIconProps,
} from '@mui/material';
import { type ComponentType, useState } from 'react';
import type { ActionButtonProps } from '../../widgets/ActionButton';
import { AnchoredMenu } from '../../widgets/AnchoredMenu';

/** One of the small buttons in a grid's "Ações" column, or an entry in the menu behind them. */
export interface RowAction extends Pick<ActionButtonProps, 'label' | 'tooltip' | 'color' | 'disabled'> {
  icon: ComponentType<SvgIconProps>;
  /** Why it can't be done now. A card has the room to say so in words. */
  refusal?: string | null;
  /** What its button on a card says, where the record around it goes without saying. */
  word?: string;
  /** It is what the record waits for: on a card its button stands out. */
  isMain?: boolean;
  /** A returned promise keeps the menu open until it settles; after one of `false` the menu stays for another try. */
  onClick: () => unknown;
  /** Names the row's menu, in which this action stands. */
  inMenu?: string;
}

interface RowActionsProps {
  actions: (RowAction | false)[];
  /** On a card, where fingers need more room, and a tooltip tells them nothing. Few tables have the room for it. */
  inWords?: boolean;
}

export function RowActions({ actions, inWords = false }: RowActionsProps) {
  const offered = actions.filter((action) => action !== false);
  if (offered.length === 0) return '—';
  const inMenu = offered.filter((action) => action.inMenu);
  const Action = inWords ? WordButton : IconAction;
  return (
    <>
      {offered.map((action) => !action.inMenu && <Action key={action.label} {...action} />)}
      {inMenu[0]?.inMenu && <RowMenu label={inMenu[0].inMenu} actions={inMenu} />}
    </>
  );
}

function IconAction(action: RowAction) {
  const { icon: Icon, word: _word, isMain: _isMain, inMenu: _inMenu, refusal, ...button } = action;
  return (
    <RowButton {...button} {...(refusal && { tooltip: refusal, disabled: true })}>
      <Icon fontSize="small" />
    </RowButton>
  );
}

function WordButton({ label, word = label, isMain, color, disabled, refusal, onClick }: RowAction) {
  return (
    // a card gives the reason in words, a table in its tooltip
    <span data-hint={refusal ?? undefined} style={{ display: 'inline-flex' }}>
      <Button
        variant={isMain ? 'contained' : 'outlined'}
        // whoever hears it among those of other records is told the whole, where that begins with what is seen
        aria-label={label.startsWith(word) ? label : undefined}
        color={color === 'default' ? 'inherit' : color}
        disabled={disabled || Boolean(refusal)}
        onClick={onClick}
        sx={WORD_BUTTON}
      >
        {word}
      </Button>
    </span>
  );
}

const WORD_BUTTON = {
  minWidth: 44,
  minHeight: 44,
  'td &': { mr: 1, '@media (pointer: fine)': { minHeight: 32, py: 0 } },
};

/** The table's own tooltip says its name. */
function RowButton({ label, tooltip = label, ...button }: ActionButtonProps) {
  return (
    // a disabled button tells nobody that the pointer is over it
    <span data-hint={tooltip}>
      <IconButton size="small" aria-label={label} {...button} />
    </span>
  );
}

function RowMenu({ label, actions }: { label: string; actions: RowAction[] }) {
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const [running, setRunning] = useState<string | null>(null);

  async function run(action: RowAction) {
    setRunning(action.label);
    const outcome = await action.onClick();
    setRunning(null);
    if (outcome !== false) setAnchor(null);
  }

  return (
    <>
      <RowButton
        label={label}
        tooltip="Mais ações"
        aria-haspopup="menu"
        onClick={(event) => setAnchor(event.currentTarget)}
      >
        <MoreVertIcon fontSize="small" />
      </RowButton>
      <AnchoredMenu anchor={anchor} onClose={() => setAnchor(null)}>
        {actions.map((action) => (
          <MenuItem
            key={action.label}
            disabled={action.disabled || Boolean(action.refusal) || running !== null}
            onClick={() => run(action)}
            sx={action.color === 'error' ? { color: 'error.main' } : undefined}
          >
            <ListItemIcon sx={{ color: 'inherit' }}>
              {running === action.label ? <CircularProgress size={20} /> : <action.icon fontSize="small" />}
            </ListItemIcon>
            <ListItemText>{action.label}</ListItemText>
          </MenuItem>
        ))}
      </AnchoredMenu>
    </>
  );
}
