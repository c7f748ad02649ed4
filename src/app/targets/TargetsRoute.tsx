/*
 * Shows the phone's targets page inside the Android app and the grid elsewhere.
 */
import { isInAndroidApp } from '../../boot/selectedServer';
import { TargetsGrid } from './list/TargetsGrid';
import { PhoneTargetsPage } from './PhoneTargetsPage';

export function TargetsRoute() {
  return isInAndroidApp() ? <PhoneTargetsPage /> : <TargetsGrid />;
}
