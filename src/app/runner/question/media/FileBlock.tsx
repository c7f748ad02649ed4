import { Alert, Stack, Typography } from '@mui/material';
import type { ReactNode } from 'react';

interface FileBlockProps {
  title: string;
  caption: string;
  /** Adds photos or files. */
  source: ReactNode;
  /** What there is to say about the last pick. */
  warning: string;
  /** Said once nothing more can be added. */
  limit: string;
  children: ReactNode;
}

/** The frame of a question's photos, or of its files. */
export function FileBlock({ title, caption, source, warning, limit, children }: FileBlockProps) {
  return (
    <Stack spacing={1}>
      <div>
        <Typography variant="subtitle2" component="h4">
          {title}
        </Typography>
        <Typography variant="body2" color="textSecondary">
          {caption}
        </Typography>
      </div>
      {source}
      {warning && <Alert severity="warning">{warning}</Alert>}
      {limit && <Typography variant="body2">{limit}</Typography>}
      {children}
    </Stack>
  );
}

export function FileRow({ count, children }: { count: string; children: ReactNode }) {
  return (
    <div>
      <Typography variant="body2" sx={{ mb: 0.5 }}>
        {count}
      </Typography>
      <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', alignItems: 'flex-start' }}>
        {children}
      </Stack>
    </div>
  );
}
