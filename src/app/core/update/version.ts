/*
 * Works out which environment the page runs in and which version texts it shows. In a browser the
 * address decides; in the Android app its version does, and that must match the build. The result
 * for this page is computed once, when the module loads, so a mismatch already throws during the
 * import.
 */
import { BUILD_VERSION, type BuildVersion } from '../../../boot/buildSettings';
import { getServerCatalogue } from '../../../boot/selectedServer';

type Environment = 'production' | 'local' | 'dev';

interface VersionInfo extends BuildVersion {
  environment: Environment;
  isDev: boolean;
  displayVersion: string;
  /** Shown in a corner of the sign-in page. */
  footerVersion: string;
}

/**
 * An address that can't be parsed counts as `production`. The host is checked before the path, so
 * a local server is `local` whatever its path.
 */
export function environmentFromUrl(address: string): Environment {
  let url: URL;
  try {
    url = new URL(address);
  } catch {
    return 'production';
  }
  if (['localhost', '127.0.0.1', '[::1]'].includes(url.hostname)) return 'local';
  return /^\/+tovalin_dev(\/|$)/i.test(url.pathname) ? 'dev' : 'production';
}

/**
 * A version in another format doesn't match the pattern, which leaves `number` undefined. It then
 * differs from `version` and throws just like another number would: for 1.0.190, both `1.0.191`
 * and `1.0.190-beta` are refused.
 */
function environmentFromAppVersion(nativeVersion: string, version: string): Environment {
  const [, number, variant] = /^(\d+\.\d+\.\d+)(?:-(local|dev))?$/.exec(nativeVersion) ?? [];
  if (number !== version) {
    throw new Error('A versão nativa deve corresponder à versão canônica e ao sufixo da variante.');
  }
  return (variant as Environment | undefined) ?? 'production';
}

/** Throws if the page and the Android app have different versions, so that the page doesn't start. */
export function buildVersionInfo(build: BuildVersion, address: string, nativeVersion?: string): VersionInfo {
  const { version } = build;
  if (!/^\d+\.\d+\.\d+$/.test(version)) {
    throw new Error('A versão pública deve vir de version.json no formato MAJOR.MINOR.BUILD.');
  }
  const environment =
    nativeVersion === undefined
      ? environmentFromUrl(address)
      : environmentFromAppVersion(nativeVersion, version);
  // For example, 1.0.190 becomes `1.0.190-dev` in the `dev` environment. The footer then reads
  // `v1.0.190-dev` in a browser, but plain `1.0.190` in the app.
  const displayVersion = environment === 'production' ? version : `${version}-${environment}`;
  return Object.freeze({
    ...build,
    gitSha: build.gitSha.slice(0, 7),
    environment,
    isDev: environment !== 'production',
    displayVersion,
    footerVersion: nativeVersion === undefined ? `v${displayVersion}` : version,
  });
}

export const APP_VERSION_INFO = buildVersionInfo(
  BUILD_VERSION,
  window.location.href,
  getServerCatalogue()?.appVersion,
);
