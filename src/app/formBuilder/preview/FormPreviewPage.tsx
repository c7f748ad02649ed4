/*
 * Loads a form's structure by the id in the route and shows its preview in a box whose width
 * follows the chosen device. The header is shown while the query is still loading, with the form's
 * name as subtitle once there is data. The preview is keyed by form id, so another form starts
 * with no answers, whereas switching the device keeps them.
 */
import ArrowBackIcon from '@mui/icons-material/ArrowBack';
import { Alert, Box, Button, Stack } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { Link, useParams } from 'react-router';
import { FORM_BUILDER_PERMISSIONS } from '../../../client/session/permissionLists';
import { phrase } from '../../../text/words/agreement';
import { useAuth } from '../../core/session/authContext';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { activeStatusChip } from '../../core/widgets/chips/activeStatus';
import { QueryContent } from '../../core/widgets/loading/QueryContent';
import { PageHeader } from '../../core/widgets/PageHeader';
import { formStructureQuery } from '../builder/formStructure';
import { type Device, PreviewDeviceButtons } from '../PreviewDeviceButtons';
import { FormPreview } from './FormPreview';

/**
 * Greatest width of the preview box in pixels; a narrower window still shrinks it. Breakpoints in
 * `sx` follow the window and not this box, so choosing Mobile on a wide window keeps the wide
 * window's styles.
 */
const DEVICE_WIDTHS: Record<Device, number> = { Desktop: 920, Mobile: 420 };

/** Lets the author of a form fill it as a worker would. Answers are neither sent nor stored. */
export function FormPreviewPage() {
  // The id falls back to an empty string because a route parameter may be undefined by type.
  const { formularioId = '' } = useParams();
  const words = usePortalWords();
  const query = useQuery(formStructureQuery(formularioId));
  const [device, setDevice] = useState<Device>('Desktop');
  return (
    <>
      <PageHeader
        title={`Pré-visualização ${phrase('da', words.form)}`}
        subtitle={query.data?.form.nome}
        actions={
          <>
            <BackButton formId={formularioId} />
            <PreviewDeviceButtons chosen={device} onChoose={setDevice} />
          </>
        }
      />
      <QueryContent
        query={query}
        loadingText={`Carregando ${words.form}...`}
        failureText={`Não foi possível carregar ${phrase('a', words.form)}.`}
      >
        {({ form, sections }) => (
          <>
            <Stack direction="row" spacing={1} sx={{ alignItems: 'center', mb: 2 }}>
              {activeStatusChip(form.ativo)}
              <Alert severity="info" sx={{ flex: 1 }}>
                A pré-visualização não grava respostas, não cria {words.execution} e não gera snapshot.
              </Alert>
            </Stack>
            <Box sx={{ maxWidth: DEVICE_WIDTHS[device], mx: 'auto', transition: 'max-width 0.2s' }}>
              <FormPreview key={form.id} {...{ form, sections }} />
            </Box>
          </>
        )}
      </QueryContent>
    </>
  );
}

/** Leads to the builder, or to the list of forms if the user can't edit them. */
function BackButton({ formId }: { formId: string }) {
  const { forms } = usePortalWords();
  // Any one of the permissions is enough. The hook runs once, before `some` starts, so the number
  // of hook calls doesn't depend on the list. The function is passed without its object and so
  // must not rely on `this`.
  const canBuild = FORM_BUILDER_PERMISSIONS.some(useAuth().hasPermission);
  return (
    <Button
      component={Link}
      to={canBuild ? `/formularios/${encodeURIComponent(formId)}/builder` : '/formularios'}
      startIcon={<ArrowBackIcon />}
    >
      {canBuild ? 'Voltar ao builder' : `Voltar para ${forms}`}
    </Button>
  );
}
