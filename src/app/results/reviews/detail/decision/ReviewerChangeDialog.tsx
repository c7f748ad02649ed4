/*
 * Hands a review over to another reviewer picked from a list that the server offers for it. The
 * query fills the select field, the form holds only the chosen id, and `chosen` is looked up from
 * both on each render. That lookup controls whether saving is possible, whether the escalation
 * notice appears and when the change counts as done. Saving sends the new reviewer together with
 * the one the dialog displayed.
 */
import { Alert, Chip, MenuItem, TextField, Typography } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { ApiClient } from '../../../../../client/apiClient';
import { apiPath } from '../../../../../client/apiPath';
import { responseData } from '../../../../../client/responses';
import { eligibleReviewer } from '../../../../../form/records/reviewRecords';
import { list } from '../../../../../text/data/schema';
import { phrase } from '../../../../../text/words/agreement';
import { cacheKeys } from '../../../../core/cacheKeys';
import { useRecordForm } from '../../../../core/saving/edits/useRecordForm';
import { EditorDialog } from '../../../../core/widgets/dialogs/EditorDialog';
import { QueryContent } from '../../../../core/widgets/loading/QueryContent';
import { ReviewInfoBox } from './ReviewInfoBox';
import { type ReviewChangeProps, useSendReviewChange } from './useSendReviewChange';

/** Assigns the review to a colleague, or to the direct superior of the worker. */
export function ReviewerChangeDialog(dialog: ReviewChangeProps) {
  const { review, words, onClose } = dialog;
  // Base of both requests, the list of reviewers and the reassignment.
  const path = apiPath`/execucoes/revisoes/${review.id}`;
  // The key extends that of the review, so invalidating the review's key by prefix covers this
  // list too.
  const reviewers = useQuery({
    queryKey: [...cacheKeys.review(review.id), 'revisores'],
    // The signal cancels the request when the query is no longer needed, and the schema checks the
    // response before it reaches the menu.
    queryFn: ({ signal }) =>
      responseData(ApiClient.get(`${path}/revisores-disponiveis`, { signal }), list(eligibleReviewer)),
  });
  const form = useRecordForm({ revisor_usuario_id: '' });
  // Undefined before a choice, while the list is missing, and also if a reloaded list no longer
  // offers the chosen person. Saving is blocked in these cases.
  const chosen = reviewers.data?.find(({ id }) => id === form.values.revisor_usuario_id);
  // Without the first test, a review without a reviewer could count as done before anything is
  // chosen. The current reviewer can't be picked in the menu, so a match means that the displayed
  // review has caught up with the choice.
  const { send } = useSendReviewChange(dialog, {
    doneText: 'Revisor alterado com sucesso.',
    isDone: chosen !== undefined && chosen.id === review.revisor_usuario_id,
  });

  // `dirty` stays false because a single selection is quickly made again, unlike a typed text.
  return (
    <EditorDialog
      title="Alterar revisor"
      saveText="Confirmar alteração"
      busyText="Salvando..."
      {...form.editor(async (values) => {
        // `revisor_atual_id` names the reviewer the user saw, with null for none. Changing from
        // 'a' to 'b' sends `revisor_usuario_id` 'b' and `revisor_atual_id` 'a'.
        const change = { ...values, revisor_atual_id: review.revisor_usuario_id || null };
        await send(ApiClient.patch(`${path}/reatribuir`, change));
      })}
      dirty={false}
      canSave={chosen !== undefined}
      onClose={onClose}
    >
      <ReviewInfoBox review={review}>
        <Typography variant="caption">Revisor atual</Typography>
        <Typography sx={{ fontWeight: 600 }}>{review.revisor_nome || 'Nenhum revisor atribuído'}</Typography>
      </ReviewInfoBox>
      <Typography variant="body2">
        Selecione o novo revisor responsável por {phrase('esta', words.review)}. Apenas usuários aptos e
        dentro do escopo operacional estão listados.
      </Typography>
      <QueryContent
        query={reviewers}
        loadingText="Carregando revisores disponíveis..."
        failureText="Não foi possível carregar os revisores disponíveis."
      >
        {(offered) =>
          offered.length === 0 ? (
            <Alert severity="info">Nenhum revisor disponível para reatribuição.</Alert>
          ) : (
            <TextField
              {...form.field('revisor_usuario_id')}
              select
              id="reassign-reviewer"
              label="Novo revisor"
            >
              {offered.map((reviewer) => (
                <MenuItem
                  key={reviewer.id}
                  value={reviewer.id}
                  disabled={reviewer.id === review.revisor_usuario_id}
                  sx={{ gap: 1 }}
                >
                  {reviewer.identificacao_label || reviewer.nome}
                  {reviewer.id === review.revisor_usuario_id && ' (Atual)'}
                  {reviewer.tipo_movimentacao === 'ESCALONAMENTO' && (
                    <Chip size="small" variant="outlined" label="Superior direto" />
                  )}
                </MenuItem>
              ))}
            </TextField>
          )
        }
      </QueryContent>
      {chosen?.tipo_movimentacao === 'ESCALONAMENTO' && (
        <Alert severity="info">Esta ação escalará a revisão para o superior direto ({chosen.nome}).</Alert>
      )}
    </EditorDialog>
  );
}
