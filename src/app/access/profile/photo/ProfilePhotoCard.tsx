/*
 * Shows the avatar with buttons to change or remove the photo, and runs both tasks. A change goes
 * from the source sheet to `openCropDialog`, which stores the prepared picture in `sourceUrl`;
 * that mounts the crop dialog, which gets `upload` as its save action. A removal is confirmed
 * first and then handled by `remove`. Both end in `showChange`, which puts the new photo fields
 * into the cached profile, and their requests pass through `rejectIfSessionReplaced` before
 * anything is shown.
 */
import DeleteOutlinedIcon from '@mui/icons-material/DeleteOutlined';
import PhotoCameraIcon from '@mui/icons-material/PhotoCamera';
import { Box, Paper, Typography } from '@mui/material';
import { useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import type { Profile } from '../../../../client/records/account';
import { optionalResponseData } from '../../../../client/responses';
import { rejectIfSessionReplaced } from '../../../../client/session/requestSession';
import { discardSessionCameraCaptureIfOwned } from '../../../../offline/vault/nativeMediaBridge';
import { record, required } from '../../../../text/data/schema';
import { UserAvatar } from '../../../core/avatar/UserAvatar';
import { useIsPhoneWidth } from '../../../core/layout/useIsPhoneWidth';
import { lazyComponent } from '../../../core/lazyLoading/lazyComponent';
import { useLazyDialog } from '../../../core/lazyLoading/useLazyDialog';
import { useAuth } from '../../../core/session/authContext';
import { ActionButton } from '../../../core/widgets/ActionButton';
import { ConfirmDialog } from '../../../core/widgets/dialogs/ConfirmDialog';
import { showSuccessNotice } from '../../../core/widgets/notices/notice';
import { readOwnProfile, useUpdateCachedProfile } from '../ownProfile';
import { PhotoSourceSheet } from './PhotoSourceSheet';
import { prepareProfilePhotoSource } from './profilePhoto';

/**
 * The shape shared by the three sources of a change: the upload's response, a profile read again,
 * and the two nulls after a removal.
 */
type Photo = Pick<Profile, 'foto_url' | 'foto_updated_at'>;

/** Address of an uploaded photo, which some servers leave out of the response. */
const storedPhoto = record({ foto_url: required.text, foto_updated_at: required.text });

/**
 * The import sits inside a function, so this card doesn't load the cropping code by itself. The
 * text must match the name that the module exports.
 */
const PhotoCropDialog = lazyComponent(() => import('./PhotoCropDialog'), 'PhotoCropDialog');

export function ProfilePhotoCard({ profile }: { profile: Profile }) {
  const sessionUser = useAuth().session?.user;
  // The photo is taken from the session's user, and only if that is the user whose profile is
  // shown. Otherwise `owner` is undefined: the avatar gets the name but no id or photo, and the
  // button for removing is left out.
  const owner = sessionUser?.id === profile.id ? sessionUser : undefined;
  const applyChanges = useUpdateCachedProfile();
  const isPhone = useIsPhoneWidth();
  const [isChoosingSource, setChoosingSource] = useState(false);
  const [isRemoving, setRemoving] = useState(false);
  /** Picture that is being cropped. */
  const [sourceUrl, setSourceUrl] = useState<string | null>(null);
  // Its `isLoading` also drives the change button, which shows that the picture is being prepared
  // after the sheet has closed.
  const cropDialog = useLazyDialog(PhotoCropDialog);

  // `sourceUrl` is set only once the preparation has succeeded. If the picture has a refused type
  // or can't be read, the state stays as it was and no crop dialog is mounted for it.
  async function openCropDialog(picture: File) {
    await cropDialog.open(async () => setSourceUrl(await prepareProfilePhotoSource(picture)));
    // Has to come after the await, since the preparation reads this file. The crop dialog then
    // works with the data URL and no longer needs the file.
    discardSessionCameraCaptureIfOwned(picture.name);
  }

  // Picks out the two photo fields because `upload` may pass a whole profile, whose other fields
  // shouldn't be written to the cache here.
  function showChange({ foto_url, foto_updated_at }: Photo, successText: string) {
    applyChanges({ foto_url, foto_updated_at });
    showSuccessNotice(successText);
  }

  // Any failure rejects the promise before `showChange`, so the cache keeps the old photo and no
  // success notice appears. The error goes to the caller, the crop dialog.
  async function upload(photo: File) {
    const form = new FormData();
    form.append('foto', photo);
    const request = ApiClient.put('/auth/me/foto', form);
    const stored = await optionalResponseData(rejectIfSessionReplaced(request), storedPhoto);
    // The profile is requested again only if the response had no photo data. This second request
    // needs its own session check, as the session may change while it runs.
    showChange(stored ?? (await rejectIfSessionReplaced(readOwnProfile())), 'Foto atualizada com sucesso.');
  }

  // The order matters: the cached photo is cleared and the dialog closed only after the server has
  // accepted the deletion. If that fails, neither happens and the error reaches the confirm
  // dialog.
  async function remove(close: () => void) {
    await rejectIfSessionReplaced(ApiClient.delete('/auth/me/foto'));
    showChange({ foto_url: null, foto_updated_at: null }, 'Foto removida com sucesso.');
    close();
  }

  return (
    <Paper
      variant="outlined"
      sx={{ display: 'flex', flexDirection: 'column', alignItems: 'center', gap: 3, p: { xs: 2, sm: 3 } }}
    >
      <Typography component="h2" variant="h6" sx={{ alignSelf: 'start' }}>
        Foto do perfil
      </Typography>
      <Box sx={{ position: 'relative', m: 'auto' }}>
        <UserAvatar
          userId={owner?.id}
          name={profile.nome}
          photoUrl={owner?.foto_url}
          photoUpdatedAt={owner?.foto_updated_at}
          size={isPhone ? 136 : 118}
        />
        {owner?.foto_url && (
          <Box sx={{ position: 'absolute', top: -4, right: -4 }}>
            <ActionButton
              label="Remover foto"
              size="small"
              onClick={() => setRemoving(true)}
              sx={{ bgcolor: 'background.paper', boxShadow: 2, '&:hover': { bgcolor: 'grey.200' } }}
            >
              <DeleteOutlinedIcon fontSize="small" />
            </ActionButton>
          </Box>
        )}
        <Box sx={{ position: 'absolute', bottom: -6, right: -6 }}>
          <ActionButton
            label="Alterar foto do perfil"
            loading={cropDialog.isLoading}
            onClick={() => setChoosingSource(true)}
            sx={{
              color: 'primary.contrastText',
              bgcolor: 'primary.main',
              boxShadow: 2,
              '&:hover': { bgcolor: 'primary.dark' },
            }}
          >
            <PhotoCameraIcon />
          </ActionButton>
        </Box>
      </Box>

      <PhotoSourceSheet
        open={isChoosingSource}
        onClose={() => setChoosingSource(false)}
        onPick={openCropDialog}
      />
      {sourceUrl && (
        <PhotoCropDialog sourceUrl={sourceUrl} onClose={() => setSourceUrl(null)} onSave={upload} />
      )}
      <ConfirmDialog
        open={isRemoving}
        title="Remover foto do perfil?"
        message="Sua foto atual será removida do perfil."
        confirmText="Remover"
        onCancel={() => setRemoving(false)}
        onConfirm={remove}
      />
    </Paper>
  );
}
