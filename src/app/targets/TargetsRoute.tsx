import { isInAndroidApp } from '../../boot/selectedServer';
import { ComingSoonPage } from '../core/routes/ComingSoonPage';
import { TargetsGrid } from './list/TargetsGrid';
import { PhoneTargets } from './PhoneTargets';

export function TargetsRoute() {
  return isInAndroidApp() ? <PhoneTargets Screen={ComingSoonPage} /> : <TargetsGrid />;
}
