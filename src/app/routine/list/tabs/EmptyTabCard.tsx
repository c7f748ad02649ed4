/*
 * Centred card with a bold title and an explanation, shown in place of a list that has no rows.
 */
import { Card, Typography } from '@mui/material';

interface EmptyTabCardProps {
  testId: string;
  title: string;
  text: string;
}

export function EmptyTabCard({ testId, title, text }: EmptyTabCardProps) {
  return (
    <Card variant="outlined" data-testid={testId} sx={{ p: 3, textAlign: 'center' }}>
      <Typography sx={{ fontWeight: 700 }}>{title}</Typography>
      <Typography color="textSecondary">{text}</Typography>
    </Card>
  );
}
