/*
 * Draws the signed-in user's avatar from the session, at the caller's size, falling back to
 * 'Usuário' without a name.
 */
import { UserAvatar } from '../../avatar/UserAvatar';
import { useAuth } from '../../session/authContext';

export function AccountAvatar({ size }: { size: number }) {
  const user = useAuth().session?.user;
  return (
    <UserAvatar
      userId={user?.id}
      name={user?.nome || 'Usuário'}
      photoUrl={user?.foto_url}
      photoUpdatedAt={user?.foto_updated_at}
      size={size}
    />
  );
}
