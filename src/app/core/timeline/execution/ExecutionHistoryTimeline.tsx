/*
 * Lays out the history of an execution as a titled section with one timeline entry per event.
 * HistorySection receives the loading, error and empty states, while each entry combines a title
 * and colour from getEventTitleAndColor with the event's origin and details. The events are mapped
 * in the order given, without sorting.
 */
import type { ExecutionEvent } from '../../../../client/records/executionEvents';
import { phrase } from '../../../../text/words/agreement';
import { usePortalWords } from '../../vocabulary/usePortalWords';
import { HistorySection } from '../HistorySection';
import { Timeline, TimelineEntry } from '../TimelineEntry';
import { EventDetails } from './EventDetails';
import { EventOrigin } from './EventOrigin';
import { getEventTitleAndColor } from './eventTitle';
import type { OptionLabels } from './phoneSubmissionTexts';

interface ExecutionHistoryTimelineProps {
  /** Events in display order. */
  events: ExecutionEvent[];
  /**
   * Passed on with error and onRetry to HistorySection; nothing here decides between them.
   */
  loading: boolean;
  /** Why the events couldn't be loaded. */
  error: string;
  onRetry: () => void;
  /**
   * Without it the labels are an empty map, and formatComparedAnswers has no label to find for an
   * option id.
   */
  optionLabels?: OptionLabels;
}

/**
 * One shared map keeps the default's identity the same from render to render, which a new Map in
 * the parameter default would not.
 */
const NO_LABELS: OptionLabels = new Map();

/** Shows the history of an execution, from its creation to its review. */
export function ExecutionHistoryTimeline(props: ExecutionHistoryTimelineProps) {
  const { events, loading, error, onRetry, optionLabels = NO_LABELS } = props;
  const words = usePortalWords();
  return (
    <HistorySection
      titleId="execution-history-title"
      isLoading={loading}
      error={error}
      onRetry={onRetry}
      isEmpty={events.length === 0}
      emptyText={`Nenhum evento disponível para ${phrase('esta', words.execution)}.`}
    >
      <Timeline>
        {events.map((event) => {
          const { title, color } = getEventTitleAndColor(event, words);
          return (
            <TimelineEntry key={event.id} title={title} color={color} occurredAt={event.ocorrido_em}>
              <EventOrigin event={event} words={words} />
              <EventDetails {...{ event, words, optionLabels }} />
            </TimelineEntry>
          );
        })}
      </Timeline>
    </HistorySection>
  );
}
