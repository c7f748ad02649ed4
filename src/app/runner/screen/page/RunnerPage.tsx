/*
 * Lays out one page of the runner: notices and progress on top, then the sections, the score, the
 * final observation on the last page, and the footer. The current page and its visible sections
 * come from useCurrentPage, and a single disabled flag is worked out here for both the questions
 * and the final observation. Progress and score are wrapped in IsDeferredContext, while the
 * sections and the footer are not.
 */
import { Alert } from '@mui/material';
import { useEffect } from 'react';
import type { ReviewRecord } from '../../../../form/records/reviewRecords';
import { offlineNetworkUnavailable } from '../../../../offline/vault/offlineAvailability';
import { phrase } from '../../../../text/words/agreement';
import { useElementHeight } from '../../../core/widgets/useElementHeight';
import { rememberLastPage } from '../../leaving/rememberedPage';
import { isBlockedByMissingStartLocation, isEditable } from '../../state/runnerFacts';
import { RunnerNotices } from '../notices/RunnerNotices';
import { SaveFailureAlert } from '../notices/SaveFailureAlert';
import { ProgressPanel } from '../progress/ProgressPanel';
import { RunnerFooter } from '../RunnerFooter';
import { IsDeferredContext, useRunnerContext, useRunnerState } from '../runnerContext';
import { useCurrentPage } from '../useVisibleForm';
import { FinalObservationField } from './FinalObservationField';
import { MediaLoadingProvider } from './MediaLoadingProvider';
import { PageSections } from './PageSections';
import { ScoreSummaryAlert } from './ScoreSummaryAlert';

interface RunnerPageProps {
  review: ReviewRecord | null;
  reviewFailure: unknown;
}

export function RunnerPage({ review, reviewFailure }: RunnerPageProps) {
  const { words, runner } = useRunnerContext();
  const { executionId } = runner.deps;
  const { filling, index, sections, isLast } = useCurrentPage();
  // Serves as the key of PageSections. A new value remounts it, so that step-by-step rendering
  // starts again from the top and the guard against a second tap is set up for the new page.
  const turns = useRunnerState(({ pageChanges }) => pageChanges);
  const disabled = useAreInputsDisabled();
  // The measured height goes to SaveFailureAlert, which is rendered outside the footer.
  const [footer, footerHeight] = useElementHeight();
  useEffect(() => rememberLastPage(executionId, index), [executionId, index]);

  // A page can hold several sections; “A” and “B” give the title “A · B”, which becomes the
  // accessible name of the group.
  const pageTitle = sections.map(({ nome }) => nome).join(' · ');
  return (
    <>
      <RunnerNotices review={review} failure={reviewFailure} />
      <IsDeferredContext value>
        <ProgressPanel />
      </IsDeferredContext>
      {filling.sections.length === 0 && (
        <Alert severity="info">
          {phrase('Esta', words.form)} não possui seções ou perguntas disponíveis para preenchimento.
        </Alert>
      )}
      <MediaLoadingProvider>
        <PageSections
          key={turns}
          title={pageTitle}
          sections={sections}
          rules={filling.rules}
          review={review}
          disabled={disabled}
        />
      </MediaLoadingProvider>
      <IsDeferredContext value>
        <ScoreSummaryAlert />
      </IsDeferredContext>
      {isLast && <FinalObservationField disabled={disabled} />}
      <SaveFailureAlert footerHeight={footerHeight} />
      <RunnerFooter ref={footer} pageIndex={index} isLast={isLast} />
    </>
  );
}

/**
 * Whether inputs are disabled: in a read-only form, without a required start position, or until the phone's unsent
 * answers are loaded.
 */
function useAreInputsDisabled(): boolean {
  const { rights, identity, prefersPhone } = useRunnerContext().runner.deps;
  return useRunnerState((state) => {
    // Unsent answers can be unknown only if there is an identity, the execution wasn't created
    // offline and the operations haven't been loaded yet.
    const isUnknown = identity !== null && !state.execution._offline_created && !state.operationsLoaded;
    // Unknown answers alone don't disable the inputs: with the network available and
    // prefersPhone() false, an editable form can be filled in while they load. Both are plain
    // calls, so their results are those at the time the selector runs.
    return (
      !isEditable(state, rights) ||
      isBlockedByMissingStartLocation(state, rights) ||
      (isUnknown && (prefersPhone() || offlineNetworkUnavailable()))
    );
  });
}
