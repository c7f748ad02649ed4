import { useLocation, useSearchParams } from 'react-router';
import { isInAndroidApp } from '../../boot/selectedServer';
import { nativeSafeReturnTo } from '../core/routes/addresses/internalPaths';

/** Returns the path that the user wanted to open before signing in. Empty if there is none or it isn't allowed. */
export function usePathAfterSignIn(): string {
  const [query] = useSearchParams();
  const { state } = useLocation();
  return nativeSafeReturnTo(query.get('returnTo') ?? state?.returnTo, isInAndroidApp());
}
