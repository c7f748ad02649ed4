import { Skeleton, Typography } from '@mui/material';

/** The name of the current Portal, or a skeleton while it loads. */
export function PortalName({ name }: { name: string | undefined }) {
  if (!name) return <Skeleton role="img" aria-label="Carregando Portal" width={112} />;
  return (
    <Typography component="span" variant="inherit" noWrap>
      {name}
    </Typography>
  );
}
