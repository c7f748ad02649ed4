/*
 * Turns the categories that block a deactivation into cards. A category without references gets a
 * card of its own, while those with references are gathered in one shared card at the end. Both
 * kinds go through the same summary component, which takes the expandable reference list as its
 * children. The time of the report is handed down as the list's key, so a new report discards
 * pages loaded for the previous one.
 */
import { Alert, Box, Button, Paper, Stack, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import type { DependencyCategory } from './inactivationDependencies';
import { UserReferenceList } from './UserReferenceList';

interface InactivationDependencyCardsProps {
  userId: string;
  /**
   * Time at which the report was fetched. It identifies the report, so it must change whenever the
   * categories come from a new fetch.
   */
  reportedAt: number;
  categories: DependencyCategory[];
}

/** What blocks a user's deactivation, with links to the pages that resolve it. */
export function InactivationDependencyCards({
  userId,
  reportedAt,
  categories,
}: InactivationDependencyCardsProps) {
  // Splitting by references changes the order on screen. With three categories of which only the
  // second has references, the first and third come first and the second follows in the shared
  // card.
  const automated = categories.filter(({ references }) => references);
  return (
    <>
      {categories.map(
        (category) =>
          !category.references && (
            <InactivationDependencyCard key={category.title}>
              <InactivationDependencySummary category={category} />
            </InactivationDependencyCard>
          ),
      )}
      {automated.length > 0 && (
        <InactivationDependencyCard>
          <Typography component="h3" variant="subtitle1" sx={{ fontWeight: 700 }}>
            Automações e Processos
          </Typography>
          {automated.map((category) => (
            // not keyed by title, as a title that changes with the Portal's vocabulary would collapse the list
            <InactivationDependencySummary key={category.references?.origin} category={category}>
              {category.references && (
                <UserReferenceList
                  key={reportedAt}
                  userId={userId}
                  reportedAt={reportedAt}
                  references={category.references}
                />
              )}
            </InactivationDependencySummary>
          ))}
          <Typography variant="caption" color="textSecondary">
            Configurações ativas e despachos pendentes são identificados separadamente. Referências históricas
            não bloqueiam a inativação.
          </Typography>
        </InactivationDependencyCard>
      )}
    </>
  );
}

function InactivationDependencyCard({ children }: { children: ReactNode }) {
  return (
    <Paper variant="outlined" sx={{ p: 2 }}>
      <Stack spacing={1.5}>{children}</Stack>
    </Paper>
  );
}

/**
 * One category's title, summary and link, used both alone in a card and repeated within the shared
 * one. It therefore returns a fragment and leaves the frame and spacing to the surrounding card.
 */
function InactivationDependencySummary({
  category,
  children,
}: {
  category: DependencyCategory;
  children?: ReactNode;
}) {
  // Without an href there is no button, so the summary is all that the reader gets. The button's
  // aria-label includes the title, as several buttons with the same visible text would otherwise
  // sound alike.
  const { title, summary, href, administrative } = category;
  return (
    <>
      <Stack direction="row" spacing={2} sx={{ alignItems: 'center', justifyContent: 'space-between' }}>
        <Box sx={{ minWidth: 0 }}>
          <Typography sx={{ fontWeight: 600 }}>{title}</Typography>
          <Typography variant="body2">{summary}</Typography>
        </Box>
        {href && (
          <Button
            component={Link}
            to={href}
            variant="outlined"
            aria-label={`Verificar ${title}`}
            sx={{ flexShrink: 0 }}
          >
            VERIFICAR
          </Button>
        )}
      </Stack>
      {children}
      {administrative && <Alert severity="info">{administrative}</Alert>}
    </>
  );
}
