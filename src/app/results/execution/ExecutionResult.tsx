/*
 * Shows a loaded execution: actions and notices first, then an overview with chips, then four
 * tabs, and last the dialogs for photos, comparison and map. Everything is derived from the one
 * result passed in; the state kept directly here is the chosen tab and whether the map is open,
 * while the photo dialogs keep theirs in their hook. Counts, positions and the next step are
 * worked out before the layout, so that chips, tabs and dialogs agree with each other. The chips
 * for answers and evidence lead to their tabs, the one for the location to the map.
 */
import { Box, Chip, Tooltip } from '@mui/material';
import { Activity, type ReactNode, useMemo, useRef, useState } from 'react';
import { errorText } from '../../../client/errors';
import { formatExecutionNumber } from '../../../text/executionNumbers';
import { countText } from '../../../text/numbers';
import { capitalizeWord } from '../../../text/words/casing';
import { APP_BAR_HEIGHT } from '../../core/layout/frameSizes';
import { useAuth } from '../../core/session/authContext';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { QueryFailure } from '../../core/widgets/loading/QueryFailure';
import { getPlanningRights } from '../../planning/planningRights';
import { RefusedFiles } from '../../runner/media/RefusedFiles';
import { MediaLoadFailure } from '../evidence/MediaLoadFailure';
import { useEvidenceDialogs } from '../evidence/useEvidenceDialogs';
import { ExecutionLocationMapDialog } from '../locationMap/ExecutionLocationMapDialog';
import { ExecutionOverview } from './head/ExecutionOverview';
import { ExecutionResultActions } from './head/ExecutionResultActions';
import { ExecutionResultNotices } from './head/ExecutionResultNotices';
import { isScoreVisible } from './head/executionFacts';
import { findNextExecutionStep } from './head/nextStep';
import { readStartAndFinishPositions } from './recordedPositions';
import { countAnswersAndEvidence } from './resultCounts';
import { AnswersTab } from './tabs/AnswersTab';
import { EvidenceTab } from './tabs/EvidenceTab';
import { HistoryTab } from './tabs/HistoryTab';
import {
  getBarBackgroundStyle,
  getTabId,
  PANEL_ID,
  TABS_HEIGHT,
  type TabDefinition,
  TabsBar,
} from './tabs/TabsBar';
import { TargetTab } from './tabs/TargetTab';
import type { LoadedResult } from './useExecutionResult';
import { useOpenLinkedAnswer } from './useOpenLinkedAnswer';

interface ExecutionResultProps {
  /**
   * Structure and content are present by now, but media, history, review and the phone's local
   * view may still be missing, so each use below allows for that.
   */
  result: LoadedResult;
  back: { path: string; label: string };
  /** Closes the dialog, if the result is shown in one. */
  onClose?: () => void;
}

type ResultTab = 'respostas' | 'alvo' | 'evidencias' | 'historico';

export function ExecutionResult({ result, back, onClose }: ExecutionResultProps) {
  const { structure, content, opening, media, mediaQuery, timeline, review, localView } = result;
  const { execution } = structure;
  const words = usePortalWords();
  const { filling } = getPlanningRights(useAuth());
  const [tab, setTab] = useState<ResultTab>('respostas');
  const [isMapOpen, setIsMapOpen] = useState(false);
  const viewers = useEvidenceDialogs(execution.id);
  // Needs the viewer's opener, so it has to come after `useEvidenceDialogs`. That opener keeps its
  // identity between renders.
  const linked = useOpenLinkedAnswer(result, viewers.open.onPreviewMedia);
  // Until the media has arrived, the evidence count and the photo chip are held back below,
  // because a zero would read as an execution without evidence.
  const counts = useMemo(() => countAnswersAndEvidence(content, media), [content, media]);
  // Works before the history has loaded: the details then come from the execution itself, and are
  // worked out again once the events arrive.
  const positions = useMemo(
    () => readStartAndFinishPositions(execution, timeline.data),
    [execution, timeline.data],
  );
  // What the phone holds can change the step offered by the server's status: a PENDENTE execution
  // already started on the phone offers to follow it instead of starting it again. Null means that
  // there is no local progress to consider.
  const { status, step, phoneState } = findNextExecutionStep(
    execution.status,
    filling,
    localView?.progress ?? null,
    words.Execution,
  );
  const showMap = () => setIsMapOpen(true);
  // The box around the tab bar and its panel. It stays mounted whichever tab is open, so both
  // scroll functions can rely on it.
  const layout = useRef<HTMLDivElement>(null);

  /** Opens the tab at its top, even if the user has scrolled down in another one. */
  function openTab(chosen: ResultTab) {
    // Measured from the top of the viewport: at -300 the box has been scrolled past and is brought
    // back, at 200 the overview is still in view and the page stays where it is. A missing element
    // counts as 0 and causes no scrolling.
    const isScrolledDown = (layout.current?.getBoundingClientRect().top ?? 0) < 0;
    if (isScrolledDown) layout.current?.scrollIntoView();
    setTab(chosen);
  }

  /** Opens a tab from a link above the tabs, and scrolls down to it. */
  function scrollToTab(chosen: ResultTab) {
    layout.current?.scrollIntoView();
    setTab(chosen);
  }

  // The panels are functions so that a tab's content is built only when it is called for. The
  // object is made anew on each render, so they see the current data.
  const tabs: Record<ResultTab, TabDefinition & { panel: () => ReactNode }> = {
    respostas: {
      label: 'Respostas',
      count: counts.questions,
      // The failure message is limited to the case without media; if a later reload fails, the
      // photos already loaded stay in use. A linked question without an answer is highlighted by
      // its own id. The `top` offset leaves room for the tab bar, and outside a dialog for the app
      // bar as well.
      panel: () => (
        <>
          {!media && <MediaLoadFailure query={mediaQuery} />}
          <AnswersTab
            executionId={execution.id}
            content={content}
            currentRodada={review?.rodada}
            showScore={isScoreVisible(execution)}
            highlightAnswerId={linked?.answer?.id ?? linked?.question.id}
            top={onClose ? `${TABS_HEIGHT}px` : `calc(${APP_BAR_HEIGHT.sm} + ${TABS_HEIGHT}px)`}
            {...viewers.open}
          />
        </>
      ),
    },
    alvo: {
      label: capitalizeWord(words.Target),
      panel: () => <TargetTab execution={execution} positions={positions} onShowMap={showMap} />,
    },
    evidencias: {
      label: 'Evidências',
      count: media && counts.evidence,
      isCountMarked: true,
      panel: () => <EvidenceTab result={result} viewers={viewers.open} />,
    },
    historico: {
      label: 'Histórico',
      count: timeline.data?.length,
      panel: () => <HistoryTab result={result} />,
    },
  };

  // A failed reload leaves the earlier result on screen under a warning that it may be out of
  // date. The answers chip turns green at 12/12 but not at 0/0, and the location chip can be
  // clicked only if there is a map to show. The dialogs stand outside the tab panel, so changing
  // tabs doesn't unmount them.
  return (
    <>
      <ExecutionResultActions result={result} step={step} back={back} onClose={onClose} />
      <ExecutionResultNotices
        isJustFinished={result.isJustFinished}
        phoneState={phoneState}
        hasConflict={localView?.progress.conflict === true}
        hidesLinkedMedia={linked !== null && !content.canViewMedia}
      />
      {opening.isRefetchError && (
        <QueryFailure
          query={opening}
          text={`O que se vê aqui pode estar desatualizado. ${errorText(opening.error)}`}
          sx={{ mb: 2 }}
        />
      )}
      <RefusedFiles executionId={execution.id} sx={{ mb: 2 }} />
      <ExecutionOverview result={result} status={status} onShowHistory={() => scrollToTab('historico')}>
        <Chip
          size="small"
          color={counts.questions > 0 && counts.answered === counts.questions ? 'success' : 'default'}
          label={`${counts.answered}/${counts.questions} respondidas`}
          onClick={() => scrollToTab('respostas')}
        />
        {media && (
          <Chip
            size="small"
            color={counts.photos > 0 ? 'primary' : 'default'}
            label={countText(counts.photos, 'foto', 'fotos')}
            onClick={() => scrollToTab('evidencias')}
          />
        )}
        {counts.signatures > 0 && (
          <Chip size="small" color="success" label="Assinatura" onClick={() => scrollToTab('evidencias')} />
        )}
        {positions.indicator && (
          <Tooltip
            title={
              positions.indicator.hasMap
                ? 'Clique para visualizar a localização registrada no mapa'
                : 'Nenhuma geolocalização registrada'
            }
            describeChild
          >
            <Chip
              size="small"
              data-testid="execution-geolocation-indicator"
              color={positions.indicator.color}
              label={positions.indicator.label}
              onClick={positions.indicator.hasMap ? showMap : undefined}
            />
          </Tooltip>
        )}
      </ExecutionOverview>
      <Box
        ref={layout}
        data-testid="execution-detail-layout"
        sx={getBarBackgroundStyle(onClose !== undefined)}
      >
        <TabsBar tabs={tabs} shown={tab} onChoose={openTab} top={onClose ? '0px' : APP_BAR_HEIGHT} />
        <Box role="tabpanel" id={PANEL_ID} aria-labelledby={getTabId(tab)} sx={{ pt: 2 }}>
          {/* hidden, not unmounted: keeps the search and filter while another tab is open */}
          <Activity mode={tab === 'respostas' ? 'visible' : 'hidden'}>{tabs.respostas.panel()}</Activity>
          {tab !== 'respostas' && tabs[tab].panel()}
        </Box>
      </Box>
      {viewers.dialogs}
      <ExecutionLocationMapDialog
        open={isMapOpen}
        onClose={() => setIsMapOpen(false)}
        title={`Localização - ${execution.formulario_nome || words.Execution} (${formatExecutionNumber(execution.numero_execucao)})`}
        startPoint={positions.start.point}
        endPoint={positions.finish.point}
        startStatus={positions.start.status}
        endStatus={positions.finish.status}
      />
    </>
  );
}
