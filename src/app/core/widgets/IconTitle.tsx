/*
 * Puts an icon before a title's text, sized by the surrounding font and aligned with the text's
 * bottom.
 */
import type { SvgIcon, SvgIconProps } from '@mui/material';

interface IconTitleProps {
  icon: typeof SvgIcon;
  color: SvgIconProps['color'];
  children: string;
}

export function IconTitle({ icon: Icon, color, children }: IconTitleProps) {
  return (
    <>
      <Icon fontSize="inherit" color={color} sx={{ verticalAlign: 'text-bottom' }} /> {children}
    </>
  );
}
