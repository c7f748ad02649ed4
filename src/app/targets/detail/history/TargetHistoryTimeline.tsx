/*
 * Loads a target's events and shows the first three in a timeline, with a button that unfolds the
 * rest. The events keep the order in which the server sends them. The section around them is told
 * whether they are loading, have failed or are empty, and each entry gets its title and body from
 * the event.
 */
import { Box, Button } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { useId, useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { errorText } from '../../../../client/errors';
import { targetEvent } from '../../../../client/records/target';
import { responseData } from '../../../../client/responses';
import { list } from '../../../../text/data/schema';
import { phrase } from '../../../../text/words/agreement';
import { HistorySection } from '../../../core/timeline/HistorySection';
import { Timeline, TimelineEntry } from '../../../core/timeline/TimelineEntry';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { useTargetDetailQueryKeys } from '../detailQueries';
import { TargetEventDetails } from './TargetEventDetails';
import { targetEventTitle } from './targetEventTexts';

/**
 * The button appears only above this number: three events are shown without it, while a fourth
 * stays hidden until it is pressed.
 */
const FIRST_SHOWN = 3;

export function TargetHistoryTimeline({ targetId, words }: { targetId: string; words: PortalWords }) {
  const titleId = useId();
  const [showsAll, setShowsAll] = useState(false);
  // Asks the server again at each mount, even if the cached events still count as fresh. They stay
  // visible in the meantime.
  const { data, isError, error, refetch } = useQuery({
    queryKey: useTargetDetailQueryKeys(targetId).timeline,
    queryFn: ({ signal }) =>
      responseData(ApiClient.get(apiPath`/alvos/${targetId}/timeline`, { signal }), list(targetEvent)),
    refetchOnMount: 'always',
  });
  // Empty while loading and after a failure too, so `isEmpty` alone doesn't mean that there is no
  // history. Loading and error are only reported without data, so a failed reload leaves the known
  // events on display.
  const events = data ?? [];
  // The unfolded list scrolls within a limited height. It can take the focus then, so that the
  // keyboard can scroll it.
  return (
    <HistorySection
      titleId={titleId}
      isLoading={!data && !isError}
      error={!data && isError ? errorText(error) : ''}
      onRetry={refetch}
      isEmpty={events.length === 0}
      emptyText={`Nenhuma alteração disponível para ${phrase('esta', words.target)}.`}
    >
      <Box
        sx={showsAll ? { maxHeight: 520, overflowY: 'auto' } : undefined}
        tabIndex={showsAll ? 0 : undefined}
      >
        <Timeline>
          {events.slice(0, showsAll ? undefined : FIRST_SHOWN).map((event) => (
            <TimelineEntry
              key={event.id}
              title={targetEventTitle(event, words.target)}
              occurredAt={event.ocorrido_em}
              color="primary.main"
            >
              <TargetEventDetails event={event} words={words} />
            </TimelineEntry>
          ))}
        </Timeline>
      </Box>
      {events.length > FIRST_SHOWN && (
        <Button onClick={() => setShowsAll(!showsAll)}>
          {showsAll ? 'Ver menos' : 'Ver mais histórico'}
        </Button>
      )}
    </HistorySection>
  );
}
