/*
 * Keeps a logo and an icon for each Portal in `portal.imagens`, where each slot holds either null
 * or the bytes with their type and time. An upload is read, its format checked and its size
 * reduced before it takes the slot, so an upload that fails on the way leaves the previous image
 * in place. Upload and deletion both answer with the same branding summary that the first route
 * returns.
 */
import sharp from 'sharp';
import type { PortalBranding } from '../../../src/client/records/portal';
import { hasExactPermission, signedIn } from '../access';
import type { Portal } from '../data/backendData';
import type { Api } from '../http/api';
import { notFound } from '../http/failures';
import { inspectImage, MB, readUploadedFile, sendFile } from '../http/uploads';

const LARGEST = { logo: { width: 1200, height: 400 }, icon: { width: 512, height: 512 } };

type Kind = keyof typeof LARGEST;

export function addPortalImageRoutes(api: Api): void {
  const { clock } = api.service;
  const managesImages = hasExactPermission('PORTAL_IDENTIDADE_VISUAL_GERENCIAR');

  api.guarded('GET /portal-branding', signedIn, ({ portal }) => ({ data: brandingOf(portal) }));

  api.guarded('GET /portal-branding/:kind', signedIn, ({ portal }, { params }, reply) =>
    sendFile(reply, portal.imagens[readImageKind(params.kind)]),
  );

  api.guarded('PUT /portal-branding/:kind', managesImages, async ({ portal }, request) => {
    const kind = readImageKind(request.params.kind);
    const bytes = await readUploadedFile(request, kind, 5 * MB);
    const { format } = await inspectImage(bytes, 'jpeg', 'png', 'webp');
    // Turns the picture upright first, since sharp drops the orientation tag on output and the
    // limits apply to the upright picture. A logo of 2400 × 400 becomes 1200 × 200, and one of 600
    // × 100 keeps its size. No output format is set, so sharp keeps that of the input, and
    // `format` still describes the new bytes.
    const fitted = await sharp(bytes)
      .autoOrient()
      .resize({ ...LARGEST[kind], fit: 'inside', withoutEnlargement: true })
      .toBuffer();
    portal.imagens[kind] = { bytes: fitted, tipo: `image/${format}`, updated_at: clock.timestamp() };
    return { data: brandingOf(portal) };
  });

  api.guarded('DELETE /portal-branding/:kind', managesImages, ({ portal }, { params }) => {
    portal.imagens[readImageKind(params.kind)] = null;
    return { data: brandingOf(portal) };
  });
}

function readImageKind(kind: string): Kind {
  // Also keeps any other path segment from being used as a key of `portal.imagens`.
  if (kind !== 'logo' && kind !== 'icon') throw notFound();
  return kind;
}

function brandingOf({ imagens: { logo, icon } }: Portal): PortalBranding {
  return {
    logo_url: logo && '/portal-branding/logo',
    logo_updated_at: logo?.updated_at ?? null,
    icon_url: icon && '/portal-branding/icon',
    icon_updated_at: icon?.updated_at ?? null,
  };
}
