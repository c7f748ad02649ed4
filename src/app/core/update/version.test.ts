/*
 * Checks which environment and version texts follow from the page's address or, if given, from the
 * version of the Android app.
 */
import { expect, test, vi } from 'vitest';

// `version.ts` reads `window.location.href` while it loads, so the stub must exist before. A
// static import would be hoisted above it, hence the dynamic one.
vi.stubGlobal('window', { location: { href: 'http://localhost/' } });
const { buildVersionInfo } = await import('./version');

const build = { version: '1.0.190', gitSha: '0123456789', buildTime: '', buildSource: '' };
const web = 'https://app.example/login';

// `tovalin_development` isn't `dev`, as a slash or the end must follow `tovalin_dev`. With an app
// version the address doesn't count, so even `localhost` gives `production`.
test.each([
  [web, undefined, 'production', '1.0.190', 'v1.0.190'],
  ['http://localhost:5173/', undefined, 'local', '1.0.190-local', 'v1.0.190-local'],
  ['https://app.example/TOVALIN_dev/login', undefined, 'dev', '1.0.190-dev', 'v1.0.190-dev'],
  ['https://app.example/tovalin_development', undefined, 'production', '1.0.190', 'v1.0.190'],
  ['http://localhost/', '1.0.190', 'production', '1.0.190', '1.0.190'],
  [web, '1.0.190-dev', 'dev', '1.0.190-dev', '1.0.190'],
])('URL %s, app %s: environment %s', (address, nativeVersion, environment, displayVersion, footerVersion) => {
  const info = buildVersionInfo(build, address, nativeVersion);
  expect(info).toMatchObject({ environment, displayVersion, footerVersion, gitSha: '0123456' });
});

test.each(['1.0.191', '1.0.190-beta', '1.0.190-local-dev', ''])(
  'the page refuses to start in the Android app if that has another version: "%s"',
  (nativeVersion) => {
    expect(() => buildVersionInfo(build, web, nativeVersion)).toThrow('A versão nativa deve corresponder');
  },
);
