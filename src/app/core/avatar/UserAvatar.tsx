/*
 * Shows a user's photo in a circle, the initials, or a grey disc while it is open which of the two
 * it will be. The photo is loaded as a data URL through the query cache, so avatars with the same
 * user and photo time share one entry. `avatarDisplayMode` reduces the query's state to one of
 * three modes, which decides what is drawn.
 */
import { Avatar, Box } from '@mui/material';
import { lighten } from '@mui/material/styles';
import { useQuery } from '@tanstack/react-query';
import { fetchImageAsDataUrl } from '../../../client/protectedImage';
import { avatarQueryKey } from './avatarCache';
import {
  AVATAR_STALE_TIME_MS,
  avatarDisplayMode,
  fallBackToEarlierPhotoOnTimeout,
  fetchAvatarWithTimeout,
  initialsOf,
  shouldRetryAvatarFetch,
} from './avatarPhoto';

interface UserAvatarProps {
  userId?: string;
  name: string;
  photoUrl?: string | null;
  photoUpdatedAt?: string | null;
  size?: number;
}

export function UserAvatar({ userId, name, photoUrl, photoUpdatedAt, size = 40 }: UserAvatarProps) {
  const photo = useQuery<string | null>({
    queryKey: avatarQueryKey(userId, photoUpdatedAt),
    // On a refetch, the photo cached under the same key stands in if the request times out. At the
    // first load there is none, so the result is null and the initials show.
    queryFn: ({ signal, client, queryKey }) =>
      fallBackToEarlierPhotoOnTimeout(
        fetchAvatarWithTimeout(photoUrl ?? '', fetchImageAsDataUrl, signal),
        client.getQueryData<string | null>(queryKey),
      ),
    enabled: !!userId && !!photoUrl,
    staleTime: AVATAR_STALE_TIME_MS,
    retry: shouldRetryAvatarFetch,
  });
  // `isLoadingError`, not `isError`: if only a refetch fails, the photo that was loaded before still shows
  const mode = avatarDisplayMode(userId, photoUrl, photo.data, photo.isLoadingError);

  // Has the same size as the finished avatar, so nothing around it moves when the photo arrives.
  if (mode === 'NEUTRAL') {
    return (
      <Box
        role="img"
        aria-label="Carregando foto do usuário"
        sx={{
          flex: 'none',
          width: size,
          height: size,
          borderRadius: '50%',
          bgcolor: 'action.disabledBackground',
        }}
      />
    );
  }
  // Without a `src`, `Avatar` draws its children, here the initials. Their font grows with the
  // avatar: a size of 40 gives 15.2 px.
  return (
    <Avatar
      src={(mode === 'PHOTO' && photo.data) || undefined}
      alt={name}
      sx={{
        flex: 'none',
        width: size,
        height: size,
        fontSize: size * 0.38,
        fontWeight: 600,
        color: 'primary.dark',
        bgcolor: (theme) => lighten(theme.palette.primary.main, 0.84),
      }}
    >
      <AvatarInitials name={name} />
    </Avatar>
  );
}

/** Draws the initials with CSS: as text they would become part of the accessible name of a button around them. */
function AvatarInitials({ name }: { name: string }) {
  return (
    <Box
      component="span"
      role="img"
      aria-label={name}
      data-initials={initialsOf(name)}
      sx={{ '&::before': { content: 'attr(data-initials)' } }}
    />
  );
}
