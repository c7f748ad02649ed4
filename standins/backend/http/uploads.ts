/** Files that clients send and fetch. What a file is, its bytes decide, never its name or declared type. */
import type { FastifyReply, FastifyRequest } from 'fastify';
import sharp, { type Metadata } from 'sharp';
import type { StoredFile } from '../data/files';
import { Failure, notFound, refusedValue } from './failures';

export const MB = 1024 * 1024;

export async function uploadedFile(request: FastifyRequest, field: string, limit: number): Promise<Buffer> {
  const fields = request.body as Record<string, { toBuffer?: () => Promise<Buffer> }> | undefined;
  const bytes = await fields?.[field]?.toBuffer?.();
  if (!bytes?.length) throw refusedValue('Selecione um arquivo.', field);
  if (bytes.length > limit) {
    throw new Failure(413, 'PAYLOAD_TOO_LARGE', `O arquivo pode ter no máximo ${limit / MB} MB.`);
  }
  return bytes;
}

type ImageFormat = 'jpeg' | 'png' | 'webp';

/** The picture's properties, when it really is one of the given formats. */
export async function inspectImage(bytes: Buffer, ...formats: ImageFormat[]): Promise<Metadata> {
  const metadata = await sharp(bytes)
    .metadata()
    .catch(() => null);
  if (!metadata || !formats.some((format) => format === metadata.format)) {
    const names = formats.map((format) => format.toUpperCase()).join(', ');
    throw refusedValue(`Envie uma imagem válida (${names}).`);
  }
  return metadata;
}

export function sendFile(reply: FastifyReply, file: StoredFile | null): Buffer {
  if (!file) throw notFound();
  reply.header('content-type', file.tipo).header('x-content-type-options', 'nosniff');
  return file.bytes;
}
