import { Skeleton, Typography } from '@mui/material';

/** The Portal that the person works in, or its place while the name isn't known. */
export function PortalName({ name }: { name: string | undefined }) {
  if (!name) return <Skeleton role="img" aria-label="Carregando Portal" width={112} />;
  return (
    <Typography component="span" variant="inherit" noWrap>
      {name}
    </Typography>
  );
}
