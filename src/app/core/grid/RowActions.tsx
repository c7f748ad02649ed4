/*
 * Turns a row's actions into small icon buttons, or into a dash when dropping the `false` entries
 * leaves none.
 */
import type { SvgIconProps } from '@mui/material';
import type { ComponentType } from 'react';
import { ActionButton, type ActionButtonProps } from '../widgets/ActionButton';

/** One of the small buttons in a grid's "Ações" column. */
export interface RowAction extends Pick<ActionButtonProps, 'label' | 'tooltip' | 'color' | 'disabled'> {
  icon: ComponentType<SvgIconProps>;
  onClick: () => void;
}

export function RowActions({ actions }: { actions: (RowAction | false)[] }) {
  const offered = actions.filter((action) => action !== false);
  if (offered.length === 0) return '—';
  // The label doubles as the React key, so two actions of one row must not share it.
  return offered.map(({ icon: Icon, ...button }) => (
    <ActionButton key={button.label} size="small" {...button}>
      <Icon fontSize="small" />
    </ActionButton>
  ));
}
