/*
 * Checks how a Portal's logo and icon are stored, by uploading real images and measuring what the
 * server sends back. The first test covers scaling, transparency and the times of change; the
 * second covers files and users that must be refused. Test images are generated or cut from the
 * current icon, so no image files are needed.
 */
import sharp from 'sharp';
import { expect, it } from 'vitest';
import type { PortalBranding } from '../../../src/client/records/portal';
import { startTestServer } from '../testing/testServer';

it('scales down a large logo, but not a small one, and keeps both transparent', async () => {
  const { call, signIn } = await startTestServer();
  const as = await signIn('beatriz@sabia.example');
  async function upload(width: number, height: number) {
    // The four channels and the half-transparent colour matter: an opaque image couldn't show
    // whether transparency survives.
    const image = sharp({ create: { width, height, channels: 4, background: '#0f766e80' } });
    const body = new FormData();
    body.append('logo', new Blob([new Uint8Array(await image.png().toBuffer())]));
    const { data: branding } = await call<PortalBranding>('PUT /portal-branding/logo', { as, body });
    // The image is fetched from the address in the answer, so a wrong logo_url would fail the test
    // as well.
    const { data: bytes } = await call<Buffer>(`GET ${branding.logo_url as '/'}`, { as });
    const { width: shownWidth, height: shownHeight, hasAlpha } = await sharp(bytes).metadata();
    return { branding, shown: [shownWidth, shownHeight, hasAlpha] };
  }

  const { data: before } = await call<PortalBranding>('GET /portal-branding', { as });
  const large = await upload(3000, 500);
  // The width is cut to 1200, a factor of 0.4, and the height follows from 500 to 200, so the
  // proportions stay.
  expect(large.shown).toEqual([1200, 200, true]);
  await call('DELETE /portal-branding/logo', { as });
  const small = await upload(120, 80);
  expect(small.shown).toEqual([120, 80, true]);

  const instants = [before, large.branding, small.branding].map(({ logo_updated_at }) => logo_updated_at);
  // Three different values mean that each upload gave the logo a new time, while the icon's time
  // below must stay untouched.
  expect(new Set(instants).size).toBe(3);
  expect(small.branding.icon_updated_at).toBe(before.icon_updated_at);
});

it('refuses a new icon for a Portal if the file is no valid image or the user lacks the permission', async () => {
  const { call, signIn } = await startTestServer();
  const admin = await signIn('beatriz@sabia.example');
  const support = await signIn('otavio@tovalin.example');
  const { data: icon } = await call<Buffer>('GET /portal-branding/icon', { as: admin });
  const drawing = Buffer.from('<svg xmlns="http://www.w3.org/2000/svg"/>');
  // Half of a valid icon still begins like a real image, so looking at its first bytes wouldn't be
  // enough to refuse it.
  const brokenOff = icon.subarray(0, icon.length / 2);
  for (const bytes of [drawing, brokenOff]) {
    const body = new FormData();
    // Both files claim to be PNG by name and type, so a refusal has to come from their content.
    body.append('icon', new File([new Uint8Array(bytes)], 'icon.png', { type: 'image/png' }));
    expect(await call('PUT /portal-branding/icon', { as: admin, body })).toMatchObject({ status: 422 });
    // The same bad file gives 403 here, not 422: the missing permission counts before the content.
    expect(await call('PUT /portal-branding/icon', { as: support, body })).toMatchObject({ status: 403 });
  }
  // After the refused uploads the Portal must still have an icon to serve.
  expect(await call('GET /portal-branding/icon', { as: admin })).toMatchObject({ status: 200 });
});
