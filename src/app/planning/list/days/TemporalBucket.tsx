/*
 * Draws a button with a name and a count, and below it the days of that group while it is open.
 * The parent holds the open state and changes it in onToggle.
 */
import ExpandLessIcon from '@mui/icons-material/ExpandLess';
import ExpandMoreIcon from '@mui/icons-material/ExpandMore';
import { Box, Button, Stack } from '@mui/material';
import type { ReactNode } from 'react';
import { formatNumberPtBr } from '../../../../text/numbers';
import type { Bucket } from './dayListState';

interface TemporalBucketProps {
  bucket: Bucket;
  count: number;
  isOpen: boolean;
  onToggle: () => void;
  children: ReactNode;
}

/** Collapsible group for all days far before, or far after today. */
export function TemporalBucket({ bucket, count, isOpen, onToggle, children }: TemporalBucketProps) {
  // For 'Anteriores' this is 'temporal-bucket-content-anteriores'.
  const contentId = `temporal-bucket-content-${bucket.toLowerCase()}`;
  const text = `${bucket} (${formatNumberPtBr(count)})`;
  // The box stays in the page when closed, so aria-controls still points to an element; its
  // children are mounted only while open.
  return (
    <div>
      <Button
        fullWidth
        color="inherit"
        aria-expanded={isOpen}
        aria-controls={contentId}
        aria-label={`${text}, toque para ${isOpen ? 'recolher' : 'expandir'}`}
        endIcon={isOpen ? <ExpandLessIcon /> : <ExpandMoreIcon />}
        onClick={onToggle}
        sx={{ minHeight: 44, justifyContent: 'space-between', px: 1.5 }}
      >
        {text}
      </Button>
      <Box id={contentId}>{isOpen && <Stack spacing={1}>{children}</Stack>}</Box>
    </div>
  );
}
