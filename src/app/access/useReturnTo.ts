import { useLocation, useSearchParams } from 'react-router';
import { isInAndroidApp } from '../../boot/selectedServer';
import { nativeSafeReturnTo } from '../core/routes/addresses/internalPaths';

/** Where the person was going when they were asked to sign in; empty when that is nowhere they may be led. */
export function useReturnTo(): string {
  const [query] = useSearchParams();
  const { state } = useLocation();
  return nativeSafeReturnTo(query.get('returnTo') ?? state?.returnTo, isInAndroidApp());
}
