import { DB_FIRST_ENABLED, LOCAL_FIRST_ENABLED, MEDIA_ENABLED, WORK_PACKAGE_ENABLED } from './buildSettings';

/** Writes attributes by which the packaging of the Android app identifies the build. The pages never read them. */
export function writeBuildAttributes({ dataset }: HTMLElement): void {
  dataset.tovalinBuild = 'TOVALIN_OFFICIAL_RELEASE_BUILD_V1';
  if (LOCAL_FIRST_ENABLED && WORK_PACKAGE_ENABLED && DB_FIRST_ENABLED && MEDIA_ENABLED) {
    dataset.tovalinCapabilities = 'TOVALIN_OFFICIAL_CAPABILITIES_LOCALFIRST_WORKPACKAGE_DBFIRST_MEDIA_V1';
  }
}
