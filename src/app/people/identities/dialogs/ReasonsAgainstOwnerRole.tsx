/*
 * Lists the obstacles that the server reported when ownership was to be granted. The outer
 * component shows the overall total and renders one box for each category, and the inner one shows
 * the category's own count, its advice and the entries that were sent. The entries may be fewer
 * than the count, in which case a last line states how many are left out.
 */
import { Alert, Chip, Paper, Stack, Typography } from '@mui/material';
import type { GrantBlockerCategory, GrantBlockers } from '../../../../client/records/people/globalIdentity';
import { countText } from '../../../../text/numbers';

/** What prevents a user from becoming a platform owner, and how to resolve it. */
export function ReasonsAgainstOwnerRole({ blockers }: { blockers: GrantBlockers }) {
  // The overall total is taken from the response and not added up from the categories, whose
  // number is shown separately.
  const { total_bloqueadores: total, categorias: categories } = blockers;
  return (
    <>
      <Alert severity="warning">
        Para conceder acesso de <strong>Proprietário</strong>, o usuário não pode possuir vínculos ou
        responsabilidades operacionais ativas. Foram identificados <strong>{total} impedimento(s)</strong> no
        total.
      </Alert>
      <Typography variant="overline" component="h3">
        Categorias com pendências ({categories.length}):
      </Typography>
      {categories.map((category) => (
        <CategoryOfReasonsAgainstOwnerRole key={category.codigo} category={category} />
      ))}
    </>
  );
}

/**
 * Without entries the whole list is dropped, including the line about hidden ones, so the chip
 * with the total and the advice are what remains. Portal name and description are left out where
 * an entry has none.
 */
function CategoryOfReasonsAgainstOwnerRole({ category }: { category: GrantBlockerCategory }) {
  const { label, total, orientacao, itens } = category;
  // With a total of 12 and 10 entries sent, 2 are reported as hidden. At 0 the extra line is
  // omitted.
  const hiddenCount = total - itens.length;
  return (
    <Paper variant="outlined" sx={{ p: 2, overflowWrap: 'anywhere' }}>
      <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', alignItems: 'center' }}>
        <Typography component="h4" sx={{ fontWeight: 700 }}>
          {label}
        </Typography>
        <Chip size="small" color="warning" label={countText(total, 'pendência', 'pendências')} />
      </Stack>
      <Typography variant="body2">{orientacao}</Typography>
      {itens.length > 0 && (
        <Stack component="ul" spacing={1} sx={{ mt: 1.5, mb: 0, pl: 2.5 }}>
          {itens.map(({ rotulo, empresa_nome, descricao }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the entries have no id, and the list is only replaced as a whole
            <li key={index}>
              {rotulo} {empresa_nome && <Chip size="small" label={`Portal: ${empresa_nome}`} />}
              {descricao && (
                <Typography variant="body2" color="textSecondary">
                  {descricao}
                </Typography>
              )}
            </li>
          ))}
          {hiddenCount > 0 && <li>... e mais {hiddenCount} registro(s) nesta categoria.</li>}
        </Stack>
      )}
    </Paper>
  );
}
