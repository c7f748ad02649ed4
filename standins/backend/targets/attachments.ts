/**
 * Photos and files that are attached to a target. Like a real server, checks the bytes of each file and the Portal's
 * limits.
 */
import { randomUUID } from 'node:crypto';
import type { FastifyRequest } from 'fastify';
import type {
  AttachmentType,
  TargetAttachment,
  TargetAttachmentLimits,
} from '../../../src/client/records/target';
import { sanitizeFileName } from '../../../src/form/fileChecks';
import type { Caller } from '../access';
import type { Portal } from '../data/backendData';
import type { Attachment, Target } from '../data/targets';
import { conflict, refusedValue } from '../http/failures';
import { inspectImage, MB, readUploadedFile } from '../http/uploads';
import type { Service } from '../service';
import { addTargetEvent } from './history';

/**
 * Open XML documents are ZIP containers, so docx and xlsx share this check. In latin1 each byte is
 * one character, which makes the comparison bytewise.
 */
const isZip = (bytes: Buffer) => bytes.toString('latin1', 0, 4) === 'PK\x03\x04';
/**
 * Eight bytes give sixteen lowercase hex digits. The older doc and xls share one container format,
 * hence one signature.
 */
const isLegacyOfficeFile = (bytes: Buffer) => bytes.toString('hex', 0, 8) === 'd0cf11e0a1b11ae1';
/**
 * Text in UTF-8 has no zero bytes, while UTF-16 has them in every Latin letter and is refused. An
 * empty file passes.
 */
const isText = (bytes: Buffer) => !bytes.includes(0);
const OPEN_XML = 'application/vnd.openxmlformats-officedocument';

/** Files allowed besides images, by extension: their content type, and a check of the bytes. */
const DOCUMENTS = new Map<string, { type: string; isSound: (bytes: Buffer) => boolean }>([
  ['pdf', { type: 'application/pdf', isSound: (bytes) => bytes.toString('latin1', 0, 5) === '%PDF-' }],
  ['doc', { type: 'application/msword', isSound: isLegacyOfficeFile }],
  ['docx', { type: `${OPEN_XML}.wordprocessingml.document`, isSound: isZip }],
  ['xls', { type: 'application/vnd.ms-excel', isSound: isLegacyOfficeFile }],
  ['xlsx', { type: `${OPEN_XML}.spreadsheetml.sheet`, isSound: isZip }],
  ['csv', { type: 'text/csv', isSound: isText }],
  ['txt', { type: 'text/plain', isSound: isText }],
  ['xml', { type: 'application/xml', isSound: isText }],
]);

/**
 * An extension from this list only selects the image check. The content type then comes from the
 * bytes, so a PNG named "a.jpg" is stored as image/png.
 */
const IMAGE_EXTENSIONS = ['jpg', 'jpeg', 'jfif', 'png', 'webp'];

/**
 * What `readAttachment` has checked and `storeAttachment` needs. Handing it over complete lets all
 * waiting happen before the limit is checked.
 */
interface SentAttachment {
  tipo: AttachmentType;
  name: string;
  bytes: Buffer;
  contentType: string;
  client_upload_id: string;
  operacao_upload_id: string;
}

/**
 * Does the asynchronous part of an upload and changes nothing in the target. Any refusal here
 * therefore leaves attachments and history as they were.
 */
export async function readAttachment(request: FastifyRequest, portal: Portal): Promise<SentAttachment> {
  const parts = (request.body ?? {}) as Record<string, { value?: unknown; filename?: string } | undefined>;
  // A missing part reads as an empty text, which the checks below refuse for `tipo` and
  // `client_upload_id`.
  const text = (name: string) => String(parts[name]?.value ?? '');
  const bytes = await readUploadedFile(request, 'arquivo', portal.alvo_anexo_tamanho_max_mb * MB);
  const name = sanitizeFileName(parts.arquivo?.filename);
  const [tipo, client_upload_id] = [text('tipo'), text('client_upload_id')];
  if (tipo !== 'FOTO' && tipo !== 'ARQUIVO') throw refusedValue('Informe o tipo do anexo.', 'tipo');
  // Required because `storeAttachment` recognises a repeated upload by it.
  if (!client_upload_id) throw refusedValue('Informe o identificador do envio.', 'client_upload_id');
  const contentType = await detectContentType(bytes, name, tipo);
  // `operacao_upload_id` may be empty; such a file gets its own history entry.
  return { tipo, name, bytes, contentType, client_upload_id, operacao_upload_id: text('operacao_upload_id') };
}

async function detectContentType(bytes: Buffer, name: string, tipo: AttachmentType): Promise<string> {
  // Takes what follows the last dot: "Planta.v2.PDF" gives "pdf". A name without a dot counts as
  // an extension as a whole.
  const extension = /[^.]*$/.exec(name)?.[0].toLowerCase() ?? '';
  // A photo must be an image whatever its name says. A file sent as ARQUIVO is inspected as an
  // image if its extension is one.
  if (tipo === 'FOTO' || IMAGE_EXTENSIONS.includes(extension)) {
    return `image/${(await inspectImage(bytes, 'jpeg', 'png', 'webp')).format}`;
  }
  const document = DOCUMENTS.get(extension);
  // An unknown extension finds no entry, and is refused in the same way as bytes that don't fit.
  if (!document?.isSound(bytes)) throw refusedValue('Este tipo de arquivo não é permitido.', 'arquivo');
  return document.type;
}

/** Must stay synchronous: of files uploaded at the same time, exactly those above the limit are refused. */
export function storeAttachment(
  service: Service,
  caller: Caller,
  target: Target,
  sent: SentAttachment,
): Attachment {
  // Comes before the limit, so that repeating an upload that took the last place returns its
  // attachment instead of a conflict.
  const known = target.anexos.find(({ client_upload_id }) => client_upload_id === sent.client_upload_id);
  if (known) return known;
  const { quantidade_ativa, quantidade_max } = attachmentLimits(caller.portal, target);
  // Removed attachments don't count. With a maximum of 10, the tenth is stored at 9 active ones,
  // and the next is refused.
  if (quantidade_ativa >= quantidade_max) {
    throw conflict(`O limite de ${quantidade_max} anexos foi atingido.`);
  }
  const created_at = service.clock.timestamp();
  // `addToHistory` runs while this object is built, before the push below, so it finds only
  // attachments stored earlier.
  const attachment: Attachment = {
    id: randomUUID(),
    tipo: sent.tipo,
    nome_original: sent.name,
    created_at,
    removido: false,
    arquivo: { bytes: sent.bytes, tipo: sent.contentType, updated_at: created_at },
    client_upload_id: sent.client_upload_id,
    operacao_upload_id: sent.operacao_upload_id,
    evento_id: addToHistory(service, caller, target, sent),
  };
  target.anexos.push(attachment);
  return attachment;
}

/** Files that were selected together share one entry in the target's history. */
function addToHistory(service: Service, caller: Caller, target: Target, sent: SentAttachment): string {
  const anexo = { tipo: sent.tipo, nome_arquivo: sent.name };
  // The first condition keeps files without an operation id from being grouped with each other.
  const sibling = target.anexos.find(
    ({ operacao_upload_id }) => operacao_upload_id && operacao_upload_id === sent.operacao_upload_id,
  );
  const event = target.eventos.find(({ id }) => id === sibling?.evento_id);
  if (!event) {
    const tipo = sent.tipo === 'FOTO' ? 'FOTO_ADICIONADA' : 'ARQUIVO_ADICIONADO';
    return addTargetEvent(service, target, caller, tipo, { anexo }).id;
  }
  // The first file of a group stands in `anexo`, later ones need the list. With A stored, B gives
  // [A, B]; C then finds that list and gives [A, B, C].
  const { anexo: first, anexos = first ? [first] : [] } = event;
  // Changes the stored event in place, so its id, time and position stay, and the attachments that
  // refer to it by `evento_id` still find it.
  Object.assign(event, { tipo: 'ANEXOS_ADICIONADOS', anexo: undefined, anexos: [...anexos, anexo] });
  return event.id;
}

export function removeAttachment(service: Service, caller: Caller, target: Target, attachment: Attachment) {
  // Removing twice adds no second event to the history.
  if (attachment.removido) return;
  // The attachment is only marked and stays in `anexos`, where later uploads of its group still
  // find their event through it.
  attachment.removido = true;
  addTargetEvent(service, target, caller, 'ANEXO_REMOVIDO', {
    anexo: { tipo: attachment.tipo, nome_arquivo: attachment.nome_original },
  });
}

export const activeAttachments = ({ anexos }: Target) => anexos.filter(({ removido }) => !removido);

export const attachmentLimits = (portal: Portal, target: Target): TargetAttachmentLimits => ({
  quantidade_ativa: activeAttachments(target).length,
  quantidade_max: portal.alvo_anexo_quantidade_max,
  tamanho_maximo_mb: portal.alvo_anexo_tamanho_max_mb,
});

/**
 * Leaves out the bytes and the upload ids; the size is taken from the stored bytes.
 */
export const attachmentRecord = ({
  id,
  tipo,
  nome_original,
  created_at,
  arquivo,
}: Attachment): TargetAttachment => ({
  id,
  tipo,
  nome_original,
  tamanho_bytes: arquivo.bytes.length,
  created_at,
});
