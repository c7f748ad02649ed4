import { isInAndroidApp } from '../../boot/selectedServer';
import { TargetsGrid } from './list/TargetsGrid';
import { PhoneTargets } from './PhoneTargets';

export function TargetsRoute() {
  return isInAndroidApp() ? <PhoneTargets /> : <TargetsGrid />;
}
