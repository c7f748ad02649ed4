/*
 * Lays out an opened review: header, decision panel, summary, target registration, attachments,
 * and the answers beside the round history and timeline. It merges the stored review with the
 * loaded execution, derives the user's rights from the result, and hands the same record on to its
 * sections. The notes object is shared by the decision panel and the answers, and the back button
 * passes through the notes hook before leaving. Parts of the execution may still be loading, so
 * the sections that need them are left out until then.
 */
import { Box, Stack, Typography } from '@mui/material';
import type { ExecutionRecord } from '../../../../form/records/executionRecords';
import type { ReviewRecord } from '../../../../form/records/reviewRecords';
import { phrase } from '../../../../text/words/agreement';
import { APP_BAR_HEIGHT } from '../../../core/layout/frameSizes';
import { AttachmentCard } from '../../../core/media/AttachmentCard';
import { useAuth } from '../../../core/session/authContext';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { listExecutionAttachments } from '../../answers/reportContent';
import { formatGradeAndPoints, isScoreVisible } from '../../execution/head/executionFacts';
import { TargetRegistrationPanel } from '../../TargetRegistrationPanel';
import { SubmittedAnswers } from './answers/SubmittedAnswers';
import { DECISION_HEIGHT, DecisionPanel } from './decision/DecisionPanel';
import { useReviewNotes } from './notes/useReviewNotes';
import { ReviewHeader } from './ReviewHeader';
import { ReviewHistory } from './ReviewHistory';
import { ReviewRounds } from './ReviewRounds';
import { ReviewSummary } from './ReviewSummary';
import { getReviewRights } from './reviewRights';
import type { SubmittedExecution } from './useReview';

interface ReviewScreenProps {
  review: ReviewRecord;
  /**
   * Structure, media and content are read separately, as one can be there while another is still
   * loading.
   */
  submitted: SubmittedExecution;
  words: PortalWords;
  onLeave: () => void;
}

export function ReviewScreen({ review: stored, submitted, words, onLeave }: ReviewScreenProps) {
  const { structure, media, content } = submitted;
  const execution = structure.data?.execution;
  // Has to come before the rights and the notes, which both work on the completed record.
  const review = fillMissingReviewFields(stored, execution);
  const rights = getReviewRights(review, useAuth());
  // The header gets requestExit around onLeave instead of onLeave itself, so the hook decides when
  // the page is left. Its exitDialog is rendered at the end of the stack and has to stay in the
  // tree for that.
  const { notes, requestExit, exitDialog } = useReviewNotes(review);
  // Until the media arrive the list is empty, which hides the whole attachment section including
  // its heading.
  const attachments = listExecutionAttachments(media.data ?? []);
  // False until the execution is loaded, so a score never appears before it is known to be
  // visible. The flag governs both the grade in the summary and the scores among the answers.
  const showScore = execution !== undefined && isScoreVisible(execution);

  // For a user who can decide, the side column sticks lower by DECISION_HEIGHT, to clear the
  // decision panel. Otherwise the offset is "0px", with its unit, because calc() can't add a bare
  // 0 to lengths. The 32px taken off the column's maximum height are the 16px gap above it and as
  // much below.
  return (
    <Stack spacing={2} useFlexGap>
      <ReviewHeader
        {...{ review, words }}
        canReassign={rights.canReassign}
        onLeave={() => requestExit(onLeave)}
      />
      <DecisionPanel
        {...{ review, notes, words }}
        canDecide={rights.canDecide}
        hasAnswers={content !== undefined && !media.isLoading}
      />
      <ReviewSummary review={review} grade={showScore ? formatGradeAndPoints(execution)[0] : undefined} />
      {execution && <TargetRegistrationPanel target={execution} targetSingular={words.Target} />}
      {attachments.length > 0 && (
        <section data-testid="review-execution-general-attachments">
          <Typography component="h2" variant="h6">
            Anexos {phrase('da', words.Execution)}
          </Typography>
          <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', mt: 1 }}>
            {attachments.map((item) => (
              <AttachmentCard key={item.id} item={item} compact />
            ))}
          </Stack>
        </section>
      )}
      <Box
        data-testid="finalized-review-layout"
        sx={{
          display: 'grid',
          gridTemplateColumns: { xs: 'minmax(0, 1fr)', lg: 'minmax(0, 1fr) 340px' },
          alignItems: 'start',
          gap: { xs: 3, lg: 2 },
        }}
      >
        <section>
          <Typography component="h2" variant="h6" sx={{ mb: 1 }}>
            Respostas e Avaliação
          </Typography>
          <SubmittedAnswers
            // a new round remounts the answers, which closes a photo of the last round
            key={review.rodada}
            {...{ submitted, notes, showScore }}
            round={review.rodada}
            isEditable={rights.canDecide}
            isOwnWork={rights.isSubmitter}
            emptyMessage={`A estrutura ${phrase('desta', words.execution)} não possui seções ativas.`}
          />
        </section>
        <Stack spacing={3} useFlexGap sx={buildStickyStyle(rights.canDecide ? DECISION_HEIGHT : '0px')}>
          {review.rodadas.length > 0 && (
            <section>
              <Typography component="h2" variant="h6" sx={{ mb: 1 }}>
                Histórico dos ciclos de revisão
              </Typography>
              <ReviewRounds rounds={review.rodadas} />
            </section>
          )}
          <ReviewHistory review={review} />
        </Stack>
      </Box>
      {exitDialog}
    </Stack>
  );
}

/** Fills in from the execution what the review leaves empty. */
function fillMissingReviewFields(review: ReviewRecord, execution: ExecutionRecord | undefined): ReviewRecord {
  if (!execution) return review;
  // The || operator replaces empty strings and 0 as well as null, which ?? would keep: alvo_nome
  // "" with "Loja 1" in the execution gives "Loja 1", while a filled field stays as stored. A
  // missing finalizado_em becomes "" to keep the field a string. The stored record is copied, not
  // changed.
  return {
    ...review,
    numero_execucao: review.numero_execucao || execution.numero_execucao,
    formulario_nome: review.formulario_nome || execution.formulario_nome,
    alvo_nome: review.alvo_nome || execution.alvo_nome,
    executor_nome: review.executor_nome || execution.usuario_nome,
    execucao_finalizada_em: review.execucao_finalizada_em || (execution.finalizado_em ?? ''),
  };
}

/** On large screens, the history stays in view beside the answers. */
const buildStickyStyle = (above: string) => ({
  position: { lg: 'sticky' },
  top: `calc(${APP_BAR_HEIGHT.sm} + ${above} + 16px)`,
  maxHeight: { lg: `calc(100dvh - ${APP_BAR_HEIGHT.sm} - ${above} - 32px)` },
  overflowY: { lg: 'auto' },
});
