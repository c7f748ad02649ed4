import type { SvgIcon, SvgIconProps } from '@mui/material';

interface IconTitleProps {
  icon: typeof SvgIcon;
  color: SvgIconProps['color'];
  children: string;
}

/** Title of a page or dialog, with an icon before it. */
export function IconTitle({ icon: Icon, color, children }: IconTitleProps) {
  return (
    <>
      <Icon fontSize="inherit" color={color} sx={{ verticalAlign: 'text-bottom' }} /> {children}
    </>
  );
}
