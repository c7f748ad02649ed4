/**
 * Photos, signatures and files from browsers: each is sent whole, in one request. Phones send chunks
 * (`field/phoneUploads.ts`). `assertFileAllowed` applies the same limits to both.
 */
import type { FastifyRequest } from 'fastify';
import { sanitizeFileName } from '../../../../src/form/fileChecks';
import { isMediaType } from '../../../../src/form/questionTypes';
import type { FormQuestion } from '../../../../src/form/records/formRecords';
import type { MediaType } from '../../../../src/form/records/uploadRecords';
import type { Clock } from '../../clock';
import type { Execution, Media } from '../../data/executions';
import { Failure, refusedValue } from '../../http/failures';
import { inspectImage } from '../../http/uploads';
import { addMedia, assertFileAllowed, mediaOfQuestion, toStoredFile } from './media';

/**
 * A parsed upload. The bytes aren't empty, and photos and signatures have passed the image check.
 * The two ids are as sent, with an empty text for a missing one, so they still have to be looked
 * up.
 */
export interface UploadedMedia {
  execucao_id: string;
  resposta_id: string;
  client_upload_id: string | null;
  tipo: MediaType;
  name: string;
  bytes: Buffer;
}

type FormDataPart = { value?: unknown; filename?: string; toBuffer?: () => Promise<Buffer> } | undefined;

export async function parseUploadedMedia(request: FastifyRequest): Promise<UploadedMedia> {
  const parts = (request.body ?? {}) as Record<string, FormDataPart>;
  const text = (name: string) => String(parts[name]?.value ?? '');
  const file = parts.arquivo;
  // A missing part and a text part sent under this name both give undefined here, and are refused
  // together with files of zero bytes.
  const bytes = await file?.toBuffer?.();
  if (!bytes?.length) throw new Failure(422, 'FILE_REQUIRED', 'Selecione um arquivo.');
  const tipo = text('tipo');
  if (!isMediaType(tipo)) throw refusedValue('O tipo do arquivo não é válido.', 'tipo');
  // Plain files skip the image check. Their type is tested in `saveUploadedMedia`, once the
  // question is known.
  if (tipo !== 'ARQUIVO') await assertValidImage(bytes, tipo);
  return {
    execucao_id: text('execucao_id'),
    resposta_id: text('resposta_id'),
    client_upload_id: text('client_upload_id') || null,
    tipo,
    name: sanitizeFileName(file?.filename),
    bytes,
  };
}

async function assertValidImage(bytes: Buffer, tipo: 'FOTO' | 'ASSINATURA'): Promise<void> {
  // Signatures must be PNG, while photos may have any of three formats. Whatever makes the
  // inspection fail, the sender gets the same 422.
  const formats = tipo === 'FOTO' ? (['jpeg', 'png', 'webp'] as const) : (['png'] as const);
  await inspectImage(bytes, ...formats).catch(() => {
    throw new Failure(422, 'INVALID_IMAGE_CONTENT', 'A imagem está danificada ou tem outro formato.');
  });
}

/** Synchronous, so that simultaneous uploads can't exceed the limit of files. */
export function saveUploadedMedia(
  clock: Clock,
  execution: Execution,
  question: FormQuestion,
  sent: UploadedMedia,
): Media {
  // The type comes from the bytes, and it is this one that the check below sees, not what the
  // browser declared.
  const arquivo = toStoredFile(clock, sent.bytes);
  const isReplaced = sent.tipo === 'ASSINATURA';
  // Only media of the same type count towards the limit: with two photos and one signature held, a
  // new photo is checked against a count of 2.
  const held = mediaOfQuestion(execution, question).filter(({ tipo }) => tipo === sent.tipo);
  const file = { name: sent.name, type: arquivo.tipo, size: sent.bytes.length };
  // A new signature takes the place of the held one, so it is checked as if none were there. The
  // check must stay ahead of the removal below: it throws for a refused file, and the earlier
  // signature is then still in place.
  assertFileAllowed(question, sent.tipo, file, isReplaced ? 0 : held.length);
  // the signature pad uploads the whole picture after every stroke
  if (isReplaced) execution.midias = execution.midias.filter((media) => !held.includes(media));
  const { tipo, name: nome_arquivo, client_upload_id } = sent;
  return addMedia(clock, execution, sent.resposta_id, { tipo, nome_arquivo, client_upload_id, arquivo });
}
