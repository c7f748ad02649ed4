/*
 * Lets the current Portal's logo and icon be replaced or removed. Both cards share one `kind`
 * state, which tells which of them is being worked on, and both kinds of change end in
 * `saveChange`. That function waits for the server, renews the cached branding and only then
 * reports success. An upload starts as soon as a file is picked, whereas a removal must be
 * confirmed first.
 */
import { Alert, Box } from '@mui/material';
import { useQueryClient } from '@tanstack/react-query';
import type { AxiosResponse } from 'axios';
import { useState } from 'react';
import { ApiClient } from '../../../client/apiClient';
import { optionalResponseData } from '../../../client/responses';
import { rejectIfSessionReplaced } from '../../../client/session/requestSession';
import { unchecked } from '../../../text/data/schema';
import type { BrandingKind } from '../../core/branding/brandingCache';
import {
  brandingQueryKey,
  resetPortalBrandingAfterEdit,
  usePortalBranding,
} from '../../core/branding/portalBranding';
import { useBusyAction } from '../../core/saving/useBusyAction';
import { useAuth } from '../../core/session/authContext';
import { ConfirmDialog } from '../../core/widgets/dialogs/ConfirmDialog';
import { useRestoreFocusAfterWork } from '../../core/widgets/focus/restoreFocus';
import { QueryFailure } from '../../core/widgets/loading/QueryFailure';
import { showSuccessNotice } from '../../core/widgets/notices/notice';
import { PageHeader } from '../../core/widgets/PageHeader';
import { PortalImageCard } from './PortalImageCard';
import { PORTAL_IMAGES } from './portalImages';

/** Lets administrators change the Portal's logo and icon. */
export function BrandingPage() {
  // Empty without a session; the cached branding is read and renewed under this same ID.
  const portalId = useAuth().session?.user.empresa_id ?? '';
  const queryClient = useQueryClient();
  const branding = usePortalBranding(portalId);
  const { busy, run } = useBusyAction();
  // The buttons are disabled during an upload, and a disabled button can't hold the keyboard
  // focus.
  useRestoreFocusAfterWork(busy);
  /** The image that is being changed, or was changed last. */
  const [kind, setKind] = useState<BrandingKind>('logo');
  // Kept apart from `kind`, so that the dialog's texts don't change while it closes.
  const [isRemoving, setIsRemoving] = useState(false);

  // Takes a request that has already been started, so call it only when the change should really
  // be sent.
  async function saveChange(request: Promise<AxiosResponse>, successText: string) {
    try {
      // The response may have no body. If the session was replaced meanwhile, this rejects, and
      // the result isn't written to the cache.
      const branding = await rejectIfSessionReplaced(optionalResponseData(request, unchecked));
      await resetPortalBrandingAfterEdit(queryClient, portalId, branding);
    } catch (failure) {
      // the image may have been saved although the response was lost
      queryClient.invalidateQueries({ queryKey: brandingQueryKey(portalId) });
      // Passed on so that the callers notice the failure: the confirmation dialog, for example, is
      // then not closed.
      throw failure;
    }
    showSuccessNotice(successText);
  }

  // `kind` is set before the work starts, so that the right card shows the progress text. The form
  // field has the same name as the last part of the path, "logo" or "icon".
  function uploadImage(chosen: BrandingKind, image: File) {
    setKind(chosen);
    const form = new FormData();
    form.append(chosen, image);
    return run(() =>
      saveChange(ApiClient.put(`/portal-branding/${chosen}`, form), PORTAL_IMAGES[chosen].updated),
    );
  }

  // `isSet` stays undefined until the branding has loaded. After that it is a boolean: with a
  // `logo_url` of null, the logo card gets false and offers to add an image.
  const renderCard = (shown: BrandingKind) => (
    <PortalImageCard
      kind={shown}
      portalId={portalId}
      isSet={branding.data && Boolean(branding.data[`${shown}_url`])}
      isUploading={busy && kind === shown}
      disabled={busy}
      onChoose={(image) => uploadImage(shown, image)}
      onRemove={() => {
        // Needed before the dialog opens, as its texts and the DELETE path are taken from `kind`.
        setKind(shown);
        setIsRemoving(true);
      }}
    />
  );

  return (
    <>
      <PageHeader title="Identidade visual" subtitle="Personalize a logo exibida somente no Portal atual" />
      <Alert severity="info" sx={{ mb: 2 }}>
        A logo é específica deste Portal. Na ausência de uma imagem personalizada, o Tovalin permanece como
        padrão.
      </Alert>
      <QueryFailure query={branding} sx={{ mb: 2 }} />
      <Box sx={{ display: 'grid', gridTemplateColumns: { md: '1fr 280px' }, gap: 2, alignItems: 'start' }}>
        {renderCard('logo')}
        {renderCard('icon')}
      </Box>
      <ConfirmDialog
        open={isRemoving}
        {...PORTAL_IMAGES[kind].removing}
        confirmText="Remover"
        onCancel={() => setIsRemoving(false)}
        onConfirm={async (close) => {
          // Awaited so that the dialog closes only after the removal has succeeded.
          await saveChange(ApiClient.delete(`/portal-branding/${kind}`), PORTAL_IMAGES[kind].removed);
          close();
        }}
      />
    </>
  );
}
