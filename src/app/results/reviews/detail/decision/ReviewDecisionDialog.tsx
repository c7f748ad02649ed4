/*
 * Lets a reviewer confirm one decision on a review, with a standard reason and a comment. The
 * form's values run through `check`, which depends on the reasons loaded for this action.
 * Confirming runs `decide`, whose order is fixed: save the notes per question, refetch the review,
 * refuse if it is outdated, and only then post the decision. The dialog may be closed while this
 * runs, so `decide` distinguishes a closed dialog from a page that was left. Once the review is
 * outdated, the form turns read-only.
 */
import { Alert, MenuItem, Stack, TextField, Typography } from '@mui/material';
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useRef } from 'react';
import { ApiClient } from '../../../../../client/apiClient';
import { apiPath } from '../../../../../client/apiPath';
import { responseData } from '../../../../../client/responses';
import { reviewReason } from '../../../../../form/records/reviewRecords';
import { REVIEW_STATUSES } from '../../../../../form/statuses';
import { formatCellValue, textOrDash } from '../../../../../text/cells';
import { list } from '../../../../../text/data/schema';
import { phrase } from '../../../../../text/words/agreement';
import { cacheKeys } from '../../../../core/cacheKeys';
import { useRecordForm } from '../../../../core/saving/edits/useRecordForm';
import { invalidateQueriesAfterChange } from '../../../../core/saving/invalidateQueriesAfterChange';
import { refetchBeforeSave } from '../../../../core/saving/refetchBeforeSave';
import { useAuth } from '../../../../core/session/authContext';
import { StatusChip } from '../../../../core/widgets/chips/StatusChip';
import { EditorDialog } from '../../../../core/widgets/dialogs/EditorDialog';
import { QueryFailure } from '../../../../core/widgets/loading/QueryFailure';
import { useIsMounted } from '../../../../core/widgets/useIsMounted';
import type { ReviewNotes } from '../notes/ReviewNotes';
import { reviewQuery } from '../reviewQuery';
import { ReviewInfoBox } from './ReviewInfoBox';
import { REVIEW_ACTIONS, type ReviewAction } from './reviewActions';
import { explainOutdatedReview, type ReviewChangeProps, useSendReviewChange } from './useSendReviewChange';

interface ReviewDecisionDialogProps extends ReviewChangeProps {
  action: ReviewAction;
  notes: ReviewNotes;
}

/**
 * `change` keeps the props shared with useSendReviewChange together, so they can be passed on
 * whole.
 */
export function ReviewDecisionDialog({ action, notes, ...change }: ReviewDecisionDialogProps) {
  const { review, words, onClose } = change;
  const { path, status, color, needsReason, title, consequence, doneText } = REVIEW_ACTIONS[action];
  const userId = useAuth().session?.user.id;
  const cache = useQueryClient();
  const isShown = useIsMounted();
  // A ref rather than state: a running `decide` reads the current value from it, while state would
  // keep the value of the render in which `decide` was created.
  const isDialogClosed = useRef(false);
  // The action is part of the key, so each decision caches its own reasons. `data` is undefined
  // while they load or if loading failed, which the checks below must not mistake for an empty
  // list.
  const reasons = useQuery({
    queryKey: [...cacheKeys.reviewReasons, action],
    queryFn: ({ signal }) => {
      const params = { ativo: true, acao: action };
      return responseData(ApiClient.get('/revisao-motivos', { params, signal }), list(reviewReason));
    },
  });
  // Returns at most one message, as a comment is demanded only for a reason that was found. For
  // REPROVAR, an empty reason gives the reason message; a listed reason with `exige_comentario`
  // and a comment of two blanks gives the comment message. It uses constants declared further
  // down, so it must not be called before they are initialized.
  const check = ({ motivo_id, comentario }: typeof EMPTY_DECISION) => ({
    ...(needsReason && !motivo_id && { motivo_id: 'Selecione um motivo padronizado para continuar.' }),
    ...(isReasonWithdrawn(motivo_id) && { motivo_id: WITHDRAWN_REASON_TEXT }),
    ...(findReason(motivo_id)?.exige_comentario &&
      !comentario.trim() && {
        comentario: 'O comentário complementar é obrigatório para o motivo selecionado.',
      }),
  });
  const form = useRecordForm(EMPTY_DECISION, check);
  // Undefined for an empty id, for a reason no longer listed and while there is no list.
  const findReason = (id: string) => reasons.data?.find((reason) => reason.id === id);
  /** Whether the reason was removed since the reviewer chose it. */
  const isReasonWithdrawn = (id: string) => id !== '' && reasons.data !== undefined && !findReason(id);
  const { motivo_id, comentario } = form.values;
  const reason = findReason(motivo_id);
  const text = comentario.trim();
  // `isDone` tells whether the displayed review already carries this very decision: same status,
  // user, comment and reason. Null and empty values are made equal first: a null comment matches
  // '', and an empty reason code matches no chosen reason.
  const { send, outdatedText } = useSendReviewChange(change, {
    text,
    doneText: doneText(words),
    isDone:
      review.status === status &&
      review.revisor_usuario_id === userId &&
      (review.comentario ?? '') === text &&
      (review.motivo_codigo_snapshot || undefined) === reason?.codigo,
  });
  const needsComment = reason?.exige_comentario === true;

  // Works with the text and reason of the render in which it was created, and reports problems by
  // throwing to the form that runs it.
  async function decide() {
    const areNotesSaved = await notes.saveAllNotes();
    // leaving the page while notes are saved cancels the decision, but not if the dialog was closed first
    if (!notes.isScreenOpen && !isDialogClosed.current) return;
    // A decision must not go out while a note is unsaved, so this stops before any request for the
    // decision.
    if (!areNotesSaved) {
      throw new Error('Aguarde o salvamento das observações por pergunta antes de concluir a revisão.');
    }
    // the displayed review may be stale: if so, the open dialog explains why it can't be decided
    const now = await refetchBeforeSave(cache, reviewQuery(review.id));
    // The fresh review is compared with the round on display, not with the latest one known, since
    // the reviewer judged the answers of that round.
    const refusal = explainOutdatedReview(now, review.rodada, words);
    // With the dialog still mounted, its own warning is enough. After unmounting nobody would see
    // that warning, so the refusal is thrown as an error instead.
    if (refusal && isShown()) return;
    if (refusal) throw new Error(refusal);
    // The API gets null for what was left empty: a comment of blanks was trimmed to '' and becomes
    // null too.
    const decision = { comentario: text || null, motivo_id: motivo_id || null };
    try {
      await send(ApiClient.post(apiPath`/execucoes/revisoes/${review.id}/${path}`, decision));
    } catch (failure) {
      // the decision may have failed because its reason was changed meanwhile
      void invalidateQueriesAfterChange(cache, 'reviewReason');
      // Passed on so that the form still learns of the failure; the invalidation above isn't
      // awaited and doesn't delay it.
      throw failure;
    }
  }

  // The first message of `check` serves as `incompleteText`, undefined when the form is complete.
  // Only a typed comment makes the dialog dirty, not a chosen reason.
  return (
    <EditorDialog
      title={title(words)}
      saveText="Confirmar Decisão"
      busyText="Salvando..."
      saveColor={color}
      {...form.editor(decide)}
      incompleteText={Object.values(check(form.values))[0]}
      dirty={comentario.trim() !== '' && !outdatedText}
      readOnly={outdatedText !== ''}
      onClose={() => {
        // Set before onClose, which may unmount the dialog: a `decide` still saving notes then
        // knows that the dialog was closed on purpose and goes on even if the page is left later.
        isDialogClosed.current = true;
        onClose();
      }}
    >
      <DecisionSummary review={review} words={words} />
      {outdatedText ? (
        <Alert severity="warning">{outdatedText} Copie o comentário se ainda precisar dele.</Alert>
      ) : (
        <Alert severity={color}>{consequence(words)}</Alert>
      )}
      {!reasons.data && <QueryFailure query={reasons} />}
      <TextField
        {...form.field(
          'motivo_id',
          reason?.descricao || 'Selecione a justificativa padronizada para esta decisão.',
        )}
        {...(isReasonWithdrawn(motivo_id) && { error: true, helperText: WITHDRAWN_REASON_TEXT })}
        select
        id="decision-motivo"
        label={`Motivo padronizado (${needsReason ? 'obrigatório' : 'opcional'})`}
        slotProps={{
          inputLabel: { shrink: true },
          // keeps the initial focus on this field while reasons load: the comment would open a phone's keyboard
          htmlInput: { tabIndex: 0 },
          select: { displayEmpty: true, disabled: reasons.isLoading },
        }}
      >
        <MenuItem value="">{needsReason ? 'Selecione um motivo...' : 'Nenhum motivo selecionado'}</MenuItem>
        {reasons.data?.map(({ id, codigo, nome }) => (
          <MenuItem key={id} value={id}>
            [{codigo}] {nome}
          </MenuItem>
        ))}
        {isReasonWithdrawn(motivo_id) && (
          <MenuItem disabled value={motivo_id}>
            Motivo não mais disponível
          </MenuItem>
        )}
      </TextField>
      <TextField
        {...form.field(
          'comentario',
          needsComment
            ? 'Descreva as justificativas ou instruções com base no motivo selecionado.'
            : 'Comentário complementar opcional sobre a decisão.',
        )}
        multiline
        minRows={3}
        required={needsComment}
        label={`Comentário complementar (${needsComment ? 'obrigatório' : 'opcional'})`}
        slotProps={{ inputLabel: { shrink: true } }}
      />
    </EditorDialog>
  );
}

/**
 * Also the type of the form's values. An empty `motivo_id` matches the menu's first item, which
 * stands for no reason.
 */
const EMPTY_DECISION = { motivo_id: '', comentario: '' };
/**
 * Shared by `check`, which blocks saving, and the field, which shows it as soon as the reason
 * disappears from the list.
 */
const WITHDRAWN_REASON_TEXT =
  'O motivo escolhido não está mais disponível para esta decisão. Selecione outro.';

/**
 * The labels double as React keys, so they have to differ from each other. The status stands apart
 * from these lines because it is shown as a chip.
 */
function DecisionSummary({ review, words }: Pick<ReviewChangeProps, 'review' | 'words'>) {
  const lines = [
    [words.Form, textOrDash(review.formulario_nome)],
    [words.Target, textOrDash(review.alvo_nome)],
    ['Executor', textOrDash(review.executor_nome)],
    ['Finalizada em', formatCellValue(review.execucao_finalizada_em, 'datetime')],
  ];
  return (
    <ReviewInfoBox review={review}>
      <Typography variant="subtitle2">Resumo da decisão</Typography>
      {lines.map(([name, value]) => (
        <Typography key={name} variant="body2">
          <strong>{name}:</strong> {value}
        </Typography>
      ))}
      <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', alignItems: 'center', mt: 0.5 }}>
        <Typography variant="body2">
          <strong>Status atual {phrase('da', words.review)}:</strong>
        </Typography>
        <StatusChip value={review.status} looks={REVIEW_STATUSES} />
      </Stack>
    </ReviewInfoBox>
  );
}
