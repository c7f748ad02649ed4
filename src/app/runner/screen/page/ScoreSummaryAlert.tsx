/*
 * Shows a score line below the questions. A stored summary is used if the execution is no longer
 * editable and its score comes from the server; otherwise the score is computed from the drafts.
 * Nothing appears if there is no score or the form doesn't show it.
 */
import { Alert, Typography } from '@mui/material';
import { memo, useDeferredValue, useMemo } from 'react';
import { buildAnswerPayload } from '../../../../form/filling/draftValues';
import { parseFormSnapshot } from '../../../../form/records/formRecords';
import { formatScoreResult } from '../../../../form/scores/scoreTexts';
import { computeScoreSummary } from '../../../../form/scores/scoring';
import { isEditable, isSavedOnPhone } from '../../state/runnerFacts';
import { questionsIn } from '../../state/runnerState';
import { useRunnerContext, useRunnerState } from '../runnerContext';

/** Score of the current answers, or the server's own score once the execution has ended. */
export const ScoreSummaryAlert = memo(function ScoreSummaryAlert() {
  const { rights } = useRunnerContext().runner.deps;
  const execution = useRunnerState((state) => state.execution);
  const sections = useRunnerState((state) => state.sections);
  // Deferred, so that typing isn't held up by the computation; the score may briefly lag behind
  // the inputs.
  const drafts = useDeferredValue(useRunnerState((state) => state.drafts));
  const isDone = useRunnerState((state) => !isEditable(state, rights));
  // An execution saved on the phone counts only if its score source is BACKEND; one that isn't
  // saved there always counts.
  const isOfServer = !isSavedOnPhone({ execution }) || execution._score_source === 'BACKEND';
  const result = isDone && isOfServer ? execution.resumo_pontuacao : null;
  const form = parseFormSnapshot(execution.formulario_snapshot);
  const summary = useMemo(() => {
    if (result) return result;
    // Questions without a draft add nothing to the answers.
    const answers = questionsIn(sections).flatMap((question) => {
      const draft = drafts[question.id];
      return draft ? buildAnswerPayload(question, draft) : [];
    });
    return computeScoreSummary({ secoes: sections }, answers);
  }, [result, sections, drafts]);

  // Stands after the hooks, which have to run in the same order on every render.
  if (!summary.tem_pontuacao || !form.formulario.mostrar_pontuacao) return null;
  const { title, primaryLine, helperText } = formatScoreResult(summary, result !== null);
  return (
    // no alert role, as the score changes with every answer and would interrupt screen readers
    <Alert severity={result ? 'success' : 'info'} role="none" data-testid="runner-score-summary">
      <Typography variant="body2" sx={{ fontWeight: 700 }}>
        {title}: {primaryLine}
      </Typography>
      {helperText && <Typography variant="caption">{helperText}</Typography>}
    </Alert>
  );
});
