/**
 * Uploads and downloads of files. The bytes decide a file's type, never its name or the type that the client declares.
 */
import type { FastifyReply, FastifyRequest } from 'fastify';
import sharp, { type Metadata } from 'sharp';
import type { StoredFile } from '../data/files';
import { Failure, notFound, refusedValue } from './failures';

export const MB = 1024 * 1024;

export async function readUploadedFile(
  request: FastifyRequest,
  field: string,
  limit: number,
): Promise<Buffer> {
  const fields = request.body as Record<string, { toBuffer?: () => Promise<Buffer> }> | undefined;
  const bytes = await fields?.[field]?.toBuffer?.();
  if (!bytes?.length) throw refusedValue('Selecione um arquivo.', field);
  if (bytes.length > limit) {
    throw new Failure(413, 'PAYLOAD_TOO_LARGE', `O arquivo pode ter no máximo ${limit / MB} MB.`);
  }
  return bytes;
}

const IMAGE_FORMATS = { jpeg: 'JPEG', png: 'PNG', webp: 'WebP' };

type ImageFormat = keyof typeof IMAGE_FORMATS;

/** Returns the image's metadata, or throws if the bytes aren't an image in one of the formats. */
export async function inspectImage(bytes: Buffer, ...formats: ImageFormat[]): Promise<Metadata> {
  const metadata = await decodeImage(bytes).catch(() => null);
  if (!metadata || !formats.some((format) => format === metadata.format)) {
    const names = formats.map((format) => IMAGE_FORMATS[format]).join(', ');
    throw refusedValue(`Envie uma imagem válida (${names}).`);
  }
  return metadata;
}

/** Also decodes the image, as a truncated file still has valid metadata. */
async function decodeImage(bytes: Buffer): Promise<Metadata> {
  const image = sharp(bytes);
  const metadata = await image.metadata();
  await image.resize(1).toBuffer();
  return metadata;
}

export function sendFile(reply: FastifyReply, file: StoredFile | null): Buffer {
  if (!file) throw notFound();
  reply.header('content-type', file.tipo).header('x-content-type-options', 'nosniff');
  return file.bytes;
}

/** Sends a file as a download. Older clients read only the plain `filename`, in which only ASCII is safe. */
export function sendDownload(reply: FastifyReply, file: StoredFile, name: string): Buffer {
  const plain = name
    .normalize('NFD')
    .replace(/[^ -~]/g, '')
    .replace(/["\\]/g, '_');
  const encoded = encodeURIComponent(name).replace(
    /['()*]/g,
    (sign) => `%${sign.charCodeAt(0).toString(16)}`,
  );
  reply.header('content-disposition', `attachment; filename="${plain}"; filename*=UTF-8''${encoded}`);
  return sendFile(reply, file);
}
