/*
 * Shows the form's name and how far its filling has come, as text and as a bar. It keeps no state:
 * the counts come from the caller and cover the visible questions of all pages, not just the open
 * one. The bar takes a percentage, so 3 of 8 gives 37.5, and a form without questions gives 0
 * instead of dividing by zero.
 */
import { LinearProgress, Paper, Stack, Typography } from '@mui/material';
import type { FormRecord } from '../../../form/authoring/records';

interface PreviewProgressProps {
  form: FormRecord;
  answered: number;
  total: number;
  /**
   * The index starts at zero and is shown plus one; a form with a single page shows no page
   * number.
   */
  page: { index: number; count: number };
}

export function PreviewProgress({ form, answered, total, page }: PreviewProgressProps) {
  return (
    <Paper
      sx={{
        px: 2,
        py: { xs: 1, sm: 1.5 },
        mx: { xs: -2, sm: 0 },
      }}
    >
      <Typography noWrap sx={{ fontWeight: 700 }}>
        {form.nome}
      </Typography>
      {form.descricao && (
        <Typography
          variant="body2"
          color="textSecondary"
          noWrap
          title={form.descricao}
          // hidden on phones to leave room for the questions
          sx={{ display: { xs: 'none', sm: 'block' } }}
        >
          {form.descricao}
        </Typography>
      )}
      <Stack
        direction="row"
        useFlexGap
        sx={{ columnGap: 2, flexWrap: 'wrap', justifyContent: 'space-between', my: 0.5 }}
      >
        <Typography variant="caption">Evolução do preenchimento</Typography>
        <Typography variant="caption">
          {answered} de {total} perguntas
          {page.count > 1 && ` · Página ${page.index + 1} de ${page.count}`}
        </Typography>
      </Stack>
      <LinearProgress
        variant="determinate"
        value={total === 0 ? 0 : (answered / total) * 100}
        aria-label="Evolução do preenchimento"
        sx={{ height: 6, borderRadius: 3 }}
      />
    </Paper>
  );
}
