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

/** Action for a row of a list: a small button in the column "Ações", or an entry in its menu. */
export interface RowAction
  extends Pick<ActionButtonProps, 'label' | 'tooltip' | 'color' | 'disabled' | 'onClickCapture'> {
  icon: ComponentType<SvgIconProps>;
  /** Why the action isn't possible now. Cards show it as text, tables as a tooltip. */
  refusal?: string | null;
  /** Short label for the button on a card, where it is clear which record is meant. */
  word?: string;
  /** Highlights the button on a card, as the record waits for this action. */
  isMain?: boolean;
  /**
   * If the action returns a promise, the menu stays open until that settles, and remains open if it resolves to false.
   */
  onClick: () => unknown;
  /** Label of the row's menu, if the action is an entry in it instead of a button. */
  inMenu?: string;
}

interface RowActionsProps {
  actions: (RowAction | false)[];
  /** Shows text instead of icons: for cards, as touch screens have no tooltips, and for tables with enough room. */
  inWords?: boolean;
}

export function RowActions({ actions, inWords = false }: RowActionsProps) {
  const offered = actions.filter((action) => action !== false);
  if (offered.length === 0) return '—';
  const inMenu = offered.filter((action) => action.inMenu);
  const Action = inWords ? TextActionButton : IconActionButton;
  return (
    <>
      {offered.map((action) => !action.inMenu && <Action key={action.label} {...action} />)}
      {inMenu[0]?.inMenu && <RowActionsMenu label={inMenu[0].inMenu} actions={inMenu} />}
    </>
  );
}

function IconActionButton(action: RowAction) {
  const { icon: Icon, word: _word, isMain: _isMain, inMenu: _inMenu, refusal, ...button } = action;
  return (
    <IconButtonWithHint {...button} {...(refusal && { tooltip: refusal, disabled: true })}>
      <Icon fontSize="small" />
    </IconButtonWithHint>
  );
}

function TextActionButton(action: RowAction) {
  const { label, word = label, isMain, color, disabled, refusal, onClick, onClickCapture } = action;
  return (
    // tables show the reason as a tooltip, cards as text
    <span data-hint={refusal ?? undefined} style={{ display: 'inline-flex' }}>
      <Button
        variant={isMain ? 'contained' : 'outlined'}
        // screen readers read the full label, if it begins with the visible text
        aria-label={label.startsWith(word) ? label : undefined}
        color={color === 'default' ? 'inherit' : color}
        disabled={disabled || Boolean(refusal)}
        onClick={onClick}
        onClickCapture={onClickCapture}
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

/** Icon button whose tooltip is shown by `TableTooltip`. */
function IconButtonWithHint({ label, tooltip = label, ...button }: ActionButtonProps) {
  return (
    // on the `span`, as disabled buttons fire no pointer events
    <span data-hint={tooltip}>
      <IconButton size="small" aria-label={label} {...button} />
    </span>
  );
}

function RowActionsMenu({ label, actions }: { label: string; actions: RowAction[] }) {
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
      <IconButtonWithHint
        label={label}
        tooltip="Mais ações"
        aria-haspopup="menu"
        onClick={(event) => setAnchor(event.currentTarget)}
      >
        <MoreVertIcon fontSize="small" />
      </IconButtonWithHint>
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
