/*
 * Runs a trial filling of a form page by page and checks the answers. The hook supplies the
 * entered state and the form as its rules currently show it; the progress panel and the questions
 * of the current page are drawn from these. Going forward checks the current page, while the final
 * button checks the whole visible form and may lead back to an earlier page. The questions are
 * keyed by page index, so a page turn mounts them afresh while the answers stay in the hook's
 * state.
 */
import { Button, Stack } from '@mui/material';
import type { FormBuilderData } from '../../../form/authoring/structure';
import type { FormSection } from '../../../form/records/formRecords';
import { useIsPhoneWidth } from '../../core/layout/useIsPhoneWidth';
import { hideOutdatedNotice, showSuccessNotice } from '../../core/widgets/notices/notice';
import { StickyPanel } from '../../core/widgets/StickyPanel';
import { scrollToPageTop, scrollToQuestion } from '../../runner/screen/page/scrollToQuestion';
import { useIsPageReadyForTaps } from '../../runner/screen/useIsPageReadyForTaps';
import { PreviewProgress } from './PreviewProgress';
import { PreviewQuestions } from './PreviewQuestions';
import { estimateFormScore, findPreviewIssues, previewProgress } from './previewReducer';
import { useFormPreview } from './useFormPreview';

export function FormPreview({ form, sections }: Pick<FormBuilderData, 'form' | 'sections'>) {
  const preview = useFormPreview(sections);
  const { state, dispatch, filling, pageIndex } = preview;
  // Pages come from the rules applied to the current answers, so their number can change while the
  // user is filling the form.
  const { pages } = filling;
  const isSeen = useIsPageReadyForTaps(pageIndex);
  // With three pages this holds at index 2, where "Próxima" gives way to the final check.
  const isLast = pageIndex === pages.length - 1;
  const isPhone = useIsPhoneWidth();

  /** Returns whether the sections are valid. If not, shows the first question with an issue. */
  function validateAndShowFirstIssue(checked: readonly FormSection[]): boolean {
    const issues = findPreviewIssues(checked, filling, state);
    const [first] = issues;
    hideOutdatedNotice();
    if (!first) return true;
    const hasFirstIssue = (section: FormSection) =>
      section.questions.some(({ id }) => id === first.questionId);
    // The page is looked up by question, since a check of the whole form may find its first issue
    // on an earlier page. The page is set before scrolling to the question.
    dispatch({ type: 'checked', issues, pageIndex: pages.findIndex((page) => page.some(hasFirstIssue)) });
    scrollToQuestion(first.questionId);
    return false;
  }

  function goToPage(index: number) {
    dispatch({ type: 'pageTurned', pageIndex: index });
    scrollToPageTop();
  }

  function validate() {
    // Passing each page once isn't enough: answers on earlier pages can be changed after going
    // back, so the whole visible form is checked again.
    if (!validateAndShowFirstIssue(filling.sections)) return;
    showSuccessNotice(
      form.mostrar_pontuacao
        ? `Simulação concluída. Pontuação estimada: ${estimateFormScore(preview.sections, filling, state).toFixed(2)}`
        : 'Simulação concluída com sucesso.',
    );
  }

  return (
    <Stack spacing={2} useFlexGap>
      <StickyPanel top={isPhone ? 56 : 72} minWindowHeight={641}>
        <PreviewProgress
          form={form}
          {...previewProgress(filling, state)}
          page={{ index: pageIndex, count: pages.length }}
        />
      </StickyPanel>
      <PreviewQuestions
        key={pageIndex}
        formId={form.id}
        sections={pages[pageIndex] ?? []}
        preview={preview}
      />
      {pages.length > 1 && (
        <Stack direction="row" inert={!isSeen} sx={{ justifyContent: 'space-between' }}>
          <Button
            variant="outlined"
            disabled={pageIndex === 0}
            onClick={() => {
              // Going back skips validation, which otherwise hides the notice, so it is hidden
              // here.
              hideOutdatedNotice();
              goToPage(pageIndex - 1);
            }}
          >
            Anterior
          </Button>
          {!isLast && (
            <Button
              variant="contained"
              onClick={() => validateAndShowFirstIssue(pages[pageIndex] ?? []) && goToPage(pageIndex + 1)}
            >
              Próxima
            </Button>
          )}
        </Stack>
      )}
      {pages.length > 0 && isLast && (
        <Button size="large" variant="contained" inert={!isSeen} onClick={validate}>
          Validar simulação
        </Button>
      )}
    </Stack>
  );
}
