/*
 * Lays out the details of one loaded target and connects the parts that change it. Editing goes
 * through the records object, which the edit button, TargetEditor and the confirmation share.
 * Attachment uploads are held here and handed down to the panel, because the exit guard needs them
 * too. While offline, the edit button disappears and the sections with executions, attachments and
 * history are hidden, but the fields and responsibles stay, as they need only the target that was
 * passed in.
 */
import ArrowBackIcon from '@mui/icons-material/ArrowBack';
import EditIcon from '@mui/icons-material/Edit';
import { Alert, Box, Button, Paper, Stack, Typography } from '@mui/material';
import { Activity } from 'react';
import { EXECUTION_PERMISSIONS } from '../../../client/session/permissionLists';
import { textOrDash } from '../../../text/cells';
import { useProtectedExit } from '../../core/exit/useProtectedExit';
import { useAuth } from '../../core/session/authContext';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { usePortalVocabulary } from '../../core/vocabulary/usePortalWords';
import { TargetEditor } from '../list/TargetEditor';
import { TargetAttachmentsPanel } from './attachments/TargetAttachmentsPanel';
import { useAttachmentActions } from './attachments/useAttachmentActions';
import { TargetExecutionsTable } from './executions/TargetExecutionsTable';
import { TargetHistoryTimeline } from './history/TargetHistoryTimeline';
import type { ShownTarget } from './loadTarget';
import { TargetFieldsCard } from './TargetFieldsCard';
import { TargetResponsiblesCard } from './TargetResponsiblesCard';
import { useTargetEditing } from './useTargetEditing';

interface TargetDetailsProps {
  target: ShownTarget;
  words: PortalWords;
  isOffline: boolean;
  onLeave: () => void;
}

export function TargetDetails({ target, words, isOffline, onLeave }: TargetDetailsProps) {
  const { hasPermission } = useAuth();
  const { vocabulary } = usePortalVocabulary();
  // failureText is shown in an alert above the cards until dismissFailure is called by closing it.
  const { records, failureText, dismissFailure } = useTargetEditing(target);
  const section = { targetId: target.id, words };
  // Called here and not in the attachments panel, so that the exit guard below sees the same
  // uploads that the panel lists.
  const attachmentChanges = useAttachmentActions(target.id);
  const { uploads } = attachmentChanges;
  // The guard is on while any upload is listed, failed ones included. isSending holds only if none
  // has failed: with two uploads of which one has an error, the guard is enabled but isSending is
  // false. For an empty list every() gives true, which has no weight as enabled is then false.
  const exit = useProtectedExit({
    enabled: uploads.length > 0,
    isSending: uploads.every(({ error }) => error === undefined),
    description:
      'Há fotos ou arquivos que ainda não foram enviados e podem se perder. Deseja sair mesmo assim?',
  });
  // sections are hidden, not unmounted, to keep their state while offline
  const serverSections = isOffline ? 'hidden' : 'visible';
  // The back button passes onLeave to the guard instead of calling it, or pending uploads would be
  // dropped without the question.
  return (
    <>
      <Box sx={{ display: 'flex', justifyContent: 'space-between', mb: 1 }}>
        <Button startIcon={<ArrowBackIcon />} onClick={() => exit.requestExit(onLeave)}>
          Voltar
        </Button>
        {hasPermission('LOCAIS_EDITAR') && !isOffline && (
          <Button variant="contained" startIcon={<EditIcon />} onClick={() => records.edit(target)}>
            Editar
          </Button>
        )}
      </Box>
      <Typography component="h1" variant="h4" sx={{ fontWeight: 800, overflowWrap: 'anywhere' }}>
        {textOrDash(target.nome)}
      </Typography>
      <Typography color="textSecondary" sx={{ mb: 2, overflowWrap: 'anywhere' }}>
        Código: {textOrDash(target.codigo_externo)}
      </Typography>
      {failureText && (
        <Alert severity="error" onClose={dismissFailure} sx={{ mb: 2 }}>
          {failureText}
        </Alert>
      )}
      <Box sx={{ display: 'grid', gap: 2, gridTemplateColumns: COLUMNS, alignItems: 'start' }}>
        <Stack spacing={2} sx={{ minWidth: 0 }}>
          <TargetFieldsCard target={target} words={words} />
          {vocabulary.detalheAlvo.responsaveisVisivel && (
            <TargetResponsiblesCard target={target} words={words} />
          )}
          <Activity mode={serverSections}>
            {EXECUTION_PERMISSIONS.some(hasPermission) && <TargetExecutionsTable {...section} />}
            <TargetAttachmentsPanel {...section} actions={attachmentChanges} />
          </Activity>
        </Stack>
        <Activity mode={serverSections}>
          <Paper variant="outlined" sx={{ p: 2 }}>
            <TargetHistoryTimeline {...section} />
          </Paper>
        </Activity>
      </Box>
      <TargetEditor records={records} />
      {records.confirmation}
      {exit.dialog}
    </>
  );
}

/**
 * One column below the lg breakpoint, two from there on. The zero minimum lets a column become
 * narrower than its content, so long names wrap instead of widening the page.
 */
const COLUMNS = { xs: 'minmax(0, 1fr)', lg: 'minmax(0, 1.25fr) minmax(320px, 0.75fr)' };
