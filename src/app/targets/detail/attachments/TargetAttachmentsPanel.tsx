/*
 * Shows the photos and files attached to a target, with their limits and, for users who may manage
 * them, the means to add and remove. Two queries supply the stored attachments and the limits,
 * while uploads and removals come from the actions that TargetDetails passes in. The stored
 * records go to the photo and file sections, which each pick their own type and add the matching
 * uploads.
 */
import { Alert, Box, Paper, Stack, Typography } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import {
  type TargetAttachment,
  type TargetAttachmentLimits,
  targetAttachment,
  targetAttachmentLimits,
} from '../../../../client/records/target';
import { responseData } from '../../../../client/responses';
import { list as listOf } from '../../../../text/data/schema';
import { phrase } from '../../../../text/words/agreement';
import { useAuth } from '../../../core/session/authContext';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { useTargetDetailQueryKeys } from '../detailQueries';
import { TargetDetailSection } from '../TargetDetailSection';
import { AddAttachmentsButton } from './AddAttachmentsButton';
import { TargetFilesSection } from './TargetFilesSection';
import { TargetPhotosSection } from './TargetPhotosSection';
import type { AttachmentActions } from './useAttachmentActions';

interface AttachmentsPanelProps {
  targetId: string;
  words: PortalWords;
  actions: AttachmentActions;
}

export function TargetAttachmentsPanel(props: AttachmentsPanelProps) {
  const { hasPermission } = useAuth();
  const mayManage = hasPermission('LOCAIS_ANEXOS_GERENCIAR');
  // Permission to manage includes permission to see, so a user with only the first still gets the
  // panel.
  const maySee = mayManage || hasPermission('LOCAIS_ANEXOS_VISUALIZAR');
  // The queries are in the inner component, so without permission it isn't mounted and nothing is
  // requested.
  return maySee && <AttachmentsPanel {...props} mayManage={mayManage} />;
}

/** Photos and files of the target itself, not of its executions. */
function AttachmentsPanel(props: AttachmentsPanelProps & { mayManage: boolean }) {
  const { targetId, words, actions, mayManage } = props;
  const { target } = words;
  const { list, limits } = useTargetAttachments(targetId);
  // Unknown limits count as not full, so adding stays possible while they load or after they
  // failed to. With a maximum of 10, the panel is full at 10 active attachments and not at 9.
  const isFull = limits !== undefined && limits.quantidade_ativa >= limits.quantidade_max;

  // window.confirm blocks until the user answers, and nothing is removed if the answer is no. An
  // attachment without a name is called "anexo" in the question.
  function confirmRemoval(attachment: TargetAttachment) {
    const question = `Remover ${attachment.nome_original || 'anexo'}? O arquivo deixará de aparecer ${phrase('nesta', target)}, mas será preservado conforme a política de retenção.`;
    if (window.confirm(question)) actions.remove(attachment);
  }

  // False while the list is loading, as the length is then undefined and not 0. A pending upload
  // also counts as content, so the text about no attachments disappears as soon as a file is
  // chosen.
  const isEmpty = list.data?.length === 0 && actions.uploads.length === 0;
  // An unloaded list becomes an empty one, so the sections can still show uploads. An undefined
  // onRemove is how they learn that stored attachments can't be removed by this user.
  const section = {
    targetId,
    actions,
    records: list.data ?? [],
    onRemove: mayManage ? confirmRemoval : undefined,
  };
  // The photo and file sections are outside TargetDetailSection on purpose: inside it, a failed
  // list would also hide the uploads and their errors.
  return (
    <Paper component="section" variant="outlined" sx={{ p: 2 }}>
      <Box sx={{ display: 'flex', justifyContent: 'space-between', alignItems: 'start', gap: 1, mb: 1.5 }}>
        <div>
          <Typography component="h2" variant="h6">
            Fotos e arquivos
          </Typography>
          <Typography variant="caption" color="textSecondary">
            Anexos vinculados diretamente a {phrase('esta', target)}.
          </Typography>
        </div>
        {mayManage && <AddAttachmentsButton isFull={isFull} onChoose={actions.add} />}
      </Box>
      <Stack spacing={2}>
        {limits && <AttachmentLimitsText limits={limits} isFull={isFull} target={target} />}
        <TargetDetailSection
          query={list}
          loadingText="Carregando anexos..."
          failureText="Não foi possível carregar os anexos."
        >
          {() => isEmpty && <NoAttachmentsText mayAdd={mayManage && !isFull} />}
        </TargetDetailSection>
        <TargetPhotosSection {...section} title={`Fotos ${phrase('da', target)}`} />
        <TargetFilesSection {...section} />
      </Stack>
    </Paper>
  );
}

/**
 * Returns the whole list query, as the panel shows its loading and error states, but only the data
 * of the limits. If the limits fail to load, their line is simply left out.
 */
function useTargetAttachments(targetId: string) {
  const keys = useTargetDetailQueryKeys(targetId);
  const list = useQuery({
    queryKey: keys.attachments,
    // Passing the signal on lets React Query cancel the request when its result is no longer
    // needed.
    queryFn: ({ signal }) =>
      responseData(ApiClient.get(apiPath`/alvos/${targetId}/anexos`, { signal }), listOf(targetAttachment)),
  });
  const limits = useQuery({
    queryKey: keys.attachmentLimits,
    queryFn: ({ signal }) =>
      responseData(
        ApiClient.get(apiPath`/alvos/${targetId}/anexos/limites`, { signal }),
        targetAttachmentLimits,
      ),
  });
  return { list, limits: limits.data };
}

interface LimitsNoteProps {
  limits: TargetAttachmentLimits;
  isFull: boolean;
  /** The Portal's word for a target. */
  target: string;
}

/**
 * At the limit the count turns to the warning colour and an alert is added below it.
 */
function AttachmentLimitsText({ limits, isFull, target }: LimitsNoteProps) {
  const { quantidade_ativa, quantidade_max, tamanho_maximo_mb } = limits;
  return (
    <>
      <Typography variant="caption" color={isFull ? 'warning' : 'textSecondary'}>
        {quantidade_ativa} de {quantidade_max} anexos · máximo {tamanho_maximo_mb} MB por arquivo
      </Typography>
      {isFull && <Alert severity="warning">O limite de anexos {phrase('desta', target)} foi atingido.</Alert>}
    </>
  );
}

/**
 * The hint about what to add appears only if the user may add and the limit isn't reached.
 */
function NoAttachmentsText({ mayAdd }: { mayAdd: boolean }) {
  return (
    <Typography color="textSecondary">
      Nenhuma foto ou arquivo adicionado.
      {mayAdd && (
        <>
          <br />
          Adicione fotos, PDFs, planilhas ou outros arquivos permitidos.
        </>
      )}
    </Typography>
  );
}
