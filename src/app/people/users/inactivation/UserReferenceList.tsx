/*
 * Lists the references that came with the report and appends further pages when the button is
 * clicked. The query's state decides the rest: how many are still left, whether the button offers
 * the first load, more or a retry, and whether an error shows. Pages that are already loaded stay
 * visible when a later one fails.
 */
import { Alert, Box, Stack, Typography } from '@mui/material';
import { useInfiniteQuery } from '@tanstack/react-query';
import { countText } from '../../../../text/numbers';
import { BusyButton } from '../../../core/widgets/BusyButton';
import { type CategoryReferences, referenceText } from './inactivationDependencies';
import { moreUserReferencesQuery } from './inactivationQueries';

interface UserReferenceListProps {
  userId: string;
  reportedAt: number;
  references: CategoryReferences;
}

/** Automations or processes that name the user. More are loaded on request. */
export function UserReferenceList({ userId, reportedAt, references }: UserReferenceListProps) {
  // The report time is part of what the query is built from, along with the user and the
  // references, so the pages belong to one report.
  const query = useInfiniteQuery(moreUserReferencesQuery(userId, reportedAt, references));
  const { data, isError, isFetching, hasNextPage, fetchNextPage } = query;
  // Holds only what was fetched here. The references from the report are put in front when
  // rendering and aren't counted in it.
  const loaded = data?.pages.flatMap(({ referencias }) => referencias) ?? [];
  // hasNextPage is also false before anything is loaded, so data has to be checked too. Otherwise
  // the button would never appear.
  const isComplete = data !== undefined && !hasNextPage;
  // With 12 remaining in the report and 5 loaded, 7 are left. The last page forces 0 even if the
  // report promised more, and the maximum prevents a negative count if more arrive than it
  // announced.
  const remaining = isComplete ? 0 : Math.max(0, references.remaining - loaded.length);
  // A failed first load counts as expanded, so the count of what is left shows beside the error.
  const isExpanded = data !== undefined || isError;
  return (
    <>
      <Stack component="ul" spacing={1} sx={{ m: 0, pl: 2.5 }}>
        {[...references.first, ...loaded].map((reference, index) => {
          const { heading, detail, context } = referenceText(references.origin, reference);
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: references have no id, and the list only grows at its end
            <Box component="li" key={index} sx={{ overflowWrap: 'anywhere' }}>
              <Typography variant="body2" sx={{ fontWeight: 600 }}>
                {heading}
              </Typography>
              {detail && <Typography variant="body2">{detail}</Typography>}
              <Typography variant="caption" color="textSecondary">
                {context}
              </Typography>
            </Box>
          );
        })}
      </Stack>
      {isExpanded && remaining > 0 && (
        <Typography variant="body2">
          E mais {countText(remaining, 'referência autorizada', 'referências autorizadas')}.
        </Typography>
      )}
      {isError && !isFetching && (
        <Alert severity="error">Não foi possível carregar mais referências. Tente novamente.</Alert>
      )}
      {remaining > 0 && (
        <Box>
          <BusyButton loading={isFetching} busyText="Carregando…" onClick={() => fetchNextPage()}>
            {isError
              ? 'TENTAR NOVAMENTE'
              : isExpanded
                ? 'CARREGAR MAIS REFERÊNCIAS'
                : 'VER TODAS AS REFERÊNCIAS'}
          </BusyButton>
        </Box>
      )}
    </>
  );
}
