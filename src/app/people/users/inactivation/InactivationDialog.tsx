/*
 * Checks what still depends on a user and allows the deactivation only if the report is clear and
 * the checkbox is ticked. The report query drives the content: a loader while it fetches, then an
 * error, the blocking categories or the confirmation. Confirming calls the caller's onConfirm; if
 * that fails, the dialog shows a warning, withdraws the agreement and fetches the report again.
 * The busy state locks the closing and confirming controls meanwhile.
 */
import {
  Alert,
  Button,
  Checkbox,
  DialogActions,
  DialogContent,
  FormControlLabel,
  Stack,
  Typography,
} from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { isCancel } from 'axios';
import { useRef, useState } from 'react';
import { normaliseError } from '../../../../client/errors';
import type { PortalUser } from '../../../../client/records/people/user';
import { useIsPhoneWidth } from '../../../core/layout/useIsPhoneWidth';
import { useBusyAction } from '../../../core/saving/useBusyAction';
import { useAuth } from '../../../core/session/authContext';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';
import { BusyButton } from '../../../core/widgets/BusyButton';
import { BaseDialog } from '../../../core/widgets/dialogs/BaseDialog';
import { DialogTitleWithClose } from '../../../core/widgets/dialogs/DialogTitleWithClose';
import { CenteredLoader } from '../../../core/widgets/loading/CenteredLoader';
import { QueryFailure } from '../../../core/widgets/loading/QueryFailure';
import { InactivationDependencyCards } from './InactivationDependencyCards';
import { listInactivationDependencies } from './inactivationDependencies';
import { inactivationReportQuery } from './inactivationQueries';

interface InactivationDialogProps {
  user: PortalUser;
  onClose: () => void;
  /**
   * Must reject on failure, as the dialog learns of a refusal only from the rejected promise.
   * Closing after success is also up to the caller, since the dialog doesn't call onClose itself.
   */
  onConfirm: () => Promise<unknown>;
}

/** Deactivates a user, once nothing in the Portal depends on them. */
export function InactivationDialog({ user, onClose, onConfirm }: InactivationDialogProps) {
  // Only changes the text about the consequences; it doesn't block anything. Without a session the
  // comparison is false and the general text is shown.
  const isOwn = useAuth().session?.user.id === user.id;
  const words = usePortalWords();
  const isPhone = useIsPhoneWidth();
  const query = useQuery(inactivationReportQuery(user.id));
  // The button needs this as well as isFree, so a tick alone can't enable it when a later report
  // finds something.
  const [isAgreed, setAgreed] = useState(false);
  const [warning, setWarning] = useState('');
  const { busy, run } = useBusyAction();
  // React sets this to null when the content unmounts, which is how inactivate can tell that there
  // is nowhere left to show a warning.
  const content = useRef<HTMLDivElement>(null);

  // The query keeps its previous data during a refetch and after a failed one. Hiding it in both
  // cases keeps an outdated report from being confirmed, and removes the old cards while the
  // loader or error is shown.
  const report = query.isFetching || query.isError ? undefined : query.data;
  const categories = report ? listInactivationDependencies(report, words) : [];
  // All three conditions must hold. A report with pode_inativar true but one listed category still
  // blocks, and so do pending items that can't be detailed. Without a report this is undefined,
  // which disables the button and hides the checkbox.
  const isFree = report?.pode_inativar && !report.pendencias_restritas && categories.length === 0;

  // Failures that are rethrown go on to run, while those handled here end as a warning inside the
  // dialog.
  async function inactivate() {
    // Removes the warning of an earlier attempt, so it isn't mistaken for the result of this one.
    setWarning('');
    try {
      await onConfirm();
    } catch (failure) {
      // once the dialog is closed, the error is shown as a notice instead
      if (isCancel(failure) || !content.current) throw failure;
      const { status, message } = normaliseError(failure);
      // Status 409 means that the server found a conflict with its current state. The text then
      // says that the list was updated, which relies on the refetch below.
      setWarning(status === 409 ? CHANGED_MEANWHILE : message);
      // The agreement was given for a report that may no longer hold, so it has to be given again.
      setAgreed(false);
      // Not awaited: busy may end before the new report arrives, but isFetching clears the report
      // and so keeps the button disabled until then.
      query.refetch();
    }
  }

  // BaseDialog gets busy as well, not just the buttons, as it has its own onClose.
  return (
    <BaseDialog open fullWidth maxWidth="sm" fullScreen={isPhone} busy={busy} onClose={onClose}>
      <DialogTitleWithClose onClose={onClose} disabled={busy}>
        Inativar usuário no Portal
      </DialogTitleWithClose>
      <DialogContent ref={content}>
        <Stack spacing={2}>
          <Typography>
            Verificação de dependências para <strong data-subject>{user.nome}</strong>.
          </Typography>
          {query.isFetching && <CenteredLoader message="Consultando dependências..." />}
          {!query.isFetching && <InactivationReportError query={query} />}
          {warning && <Alert severity="warning">{warning}</Alert>}
          {report && categories.length > 0 && (
            <>
              <Alert
                severity="warning"
                action={
                  <Button color="inherit" onClick={() => query.refetch()} sx={{ whiteSpace: 'nowrap' }}>
                    Verificar novamente
                  </Button>
                }
              >
                Regularize as pendências nos módulos correspondentes e depois solicite uma nova verificação.
              </Alert>
              <InactivationDependencyCards
                userId={user.id}
                reportedAt={query.dataUpdatedAt}
                categories={categories}
              />
            </>
          )}
          {report?.pendencias_restritas && (
            <Alert severity="warning">
              Existem outras pendências que não podem ser detalhadas com as permissões atuais. A inativação
              permanece bloqueada.
            </Alert>
          )}
          {report && !report.pode_inativar && categories.length === 0 && (
            <Alert severity="warning">
              A inativação está bloqueada por uma pendência que não pode ser detalhada neste momento.
              {!report.pendencias_restritas && LAST_ADMINISTRATOR}
            </Alert>
          )}
          {isFree && (
            <>
              <Alert severity="success">
                Nenhuma dependência operacional pendente foi encontrada neste Portal.
              </Alert>
              <Typography>{isOwn ? OWN_CONSEQUENCE : CONSEQUENCE}</Typography>
              <FormControlLabel
                label={`Confirmo a inativação de ${user.nome || 'este usuário'} neste Portal.`}
                disabled={busy}
                control={<Checkbox checked={isAgreed} onChange={(_event, agreed) => setAgreed(agreed)} />}
              />
              <Typography variant="body2" color="textSecondary">
                O sistema fará uma nova validação ao confirmar.
              </Typography>
            </>
          )}
        </Stack>
      </DialogContent>
      <DialogActions>
        <Button disabled={busy} onClick={onClose}>
          Cancelar
        </Button>
        <BusyButton
          variant="contained"
          color="error"
          disabled={!isFree || !isAgreed}
          loading={busy}
          busyText="Inativando…"
          onClick={() => run(inactivate)}
        >
          Inativar usuário
        </BusyButton>
      </DialogActions>
    </BaseDialog>
  );
}

/** Shown if no listed category explains the refusal, as this is the only other reason. */
const LAST_ADMINISTRATOR = ' O último Administrador do Portal, por exemplo, não pode ser inativado.';
/**
 * Used for status 409 only; other failures show their own message.
 */
const CHANGED_MEANWHILE =
  'As dependências mudaram antes da confirmação. A lista foi atualizada; revise as pendências novamente.';
const CONSEQUENCE =
  'O acesso a este Portal termina imediatamente, também nas sessões abertas. A conta, os perfis e o histórico permanecem, e o acesso pode ser reativado.';
const OWN_CONSEQUENCE =
  'Este é o seu próprio acesso: você sairá deste Portal imediatamente, e só outra pessoa poderá reativá-lo.';

/** Offers no retry if the user lacks the permission. */
function InactivationReportError({ query }: { query: Parameters<typeof QueryFailure>[0]['query'] }) {
  // Rendered after each fetch, even a successful one, so query.error can be null here. A 403 is
  // singled out because repeating the request with the same permissions would give the same
  // answer.
  if (normaliseError(query.error).status === 403) {
    return (
      <Alert severity="error">
        Seu perfil não tem permissão para consultar as dependências de inativação.
      </Alert>
    );
  }
  return <QueryFailure query={query} text="Não foi possível consultar as dependências. Tente novamente." />;
}
