/**
 * Validates photos, signatures and files when the user picks them, as they can't be replaced after leaving the target.
 */
import { CodedError } from '../text/data/codedErrors';
import { withDetectedImageType } from '../text/data/pictures';
import { isVaultLockedError, mustValidateAccessOnline } from './failureCodes';
import type { MediaItem } from './records/executionRecords';
import type { AllowedFileGroup, FormQuestion } from './records/formRecords';

interface FileCategory {
  key: AllowedFileGroup;
  label: string;
  extensions: string[];
}

const FILE_CATEGORIES: readonly FileCategory[] = [
  { key: 'PDF', label: 'PDF', extensions: ['.pdf'] },
  { key: 'DOCUMENTOS', label: 'Documentos', extensions: ['.doc', '.docx'] },
  { key: 'PLANILHAS', label: 'Planilhas', extensions: ['.xls', '.xlsx', '.csv'] },
  { key: 'TEXTO', label: 'Texto', extensions: ['.txt'] },
  { key: 'XML', label: 'XML', extensions: ['.xml'] },
  { key: 'IMAGENS', label: 'Imagens', extensions: ['.jpg', '.jpeg', '.png', '.webp'] },
];

export const FILE_CATEGORY_OPTIONS = FILE_CATEGORIES.map(({ key, label, extensions }) => ({
  key,
  label,
  description: extensions.join(', '),
}));

/** Without XML, which is accepted only if a question asks for it. */
export const DEFAULT_FILE_CATEGORIES: readonly AllowedFileGroup[] = [
  'PDF',
  'DOCUMENTOS',
  'PLANILHAS',
  'TEXTO',
  'IMAGENS',
];

export const MAX_FILE_SIZE_MB = 25;
/** Highest number of files that a question can ask for. */
export const MAX_FILES = 20;
const DEFAULT_FILE_SIZE_MB = 10;
const MAX_IMAGE_SIZE_MB = 10;
const BYTES_PER_MB = 1_048_576;
const MAX_NAME_LENGTH = 255;

const IMAGE_EXTENSIONS = ['.jpg', '.jpeg', '.jfif', '.png', '.webp'];
const IMAGE_MIME_TYPES = ['image/jpeg', 'image/jpg', 'image/png', 'image/webp'];

/** Extensions of programs: opening such a download would run it. */
const DANGEROUS_EXTENSIONS = [
  ...['.exe', '.dll', '.bat', '.cmd', '.sh', '.ps1', '.vbs', '.jar', '.msi', '.com', '.scr', '.cpl', '.hta'],
  ...['.js', '.mjs', '.html', '.htm', '.xhtml', '.svg', '.php', '.phtml', '.jsp', '.asp', '.aspx'],
];

type CategoryKeys = readonly string[] | null | undefined;

export function fileCategoriesOrDefault(categories: CategoryKeys): string[] {
  return (categories?.length ? categories : DEFAULT_FILE_CATEGORIES).map((key) => key.toUpperCase());
}

export function allowedFileExtensions(categories: CategoryKeys): string[] {
  return fileCategoriesOrDefault(categories).flatMap(
    (key) => FILE_CATEGORIES.find((category) => category.key === key)?.extensions ?? [],
  );
}

/** Returns the `accept` attribute for a file input. */
export function fileAcceptAttribute(categories: CategoryKeys): string {
  return allowedFileExtensions(categories).join(',');
}

const fileExtensionOf = (name: string) => /\.[^.]*$/.exec(name)?.[0].toLowerCase() ?? '';

export function hasAllowedFileExtension(name: string, categories: CategoryKeys): boolean {
  return allowedFileExtensions(categories).includes(fileExtensionOf(name));
}

/** Returns a name that any file system accepts, without the folders that some file pickers add. */
export function sanitizeFileName(name: string | null | undefined): string {
  const lastPart = (name ?? '').replace(/^.*[\\/]/s, '').trim();
  return lastPart.replace(/[^ -\uffff]|[<>:"|?*]/g, '_').slice(0, MAX_NAME_LENGTH) || 'arquivo';
}

type FileLimits = Partial<
  Pick<FormQuestion, 'maximo_arquivos' | 'tamanho_maximo_mb' | 'tipos_permitidos' | 'maximo_fotos'>
>;

/** `heldCount` is how many items the question already has; 0 if the new one replaces them. */
export function validateAttachmentFile(
  question: FileLimits,
  mediaType: MediaItem['tipo'],
  file: Pick<File, 'name' | 'type' | 'size'>,
  heldCount: number,
): void {
  const name = sanitizeFileName(file.name);
  const extension = fileExtensionOf(name);
  if (!(file.size > 0)) throw new CodedError('EMPTY_FILE', 'O arquivo selecionado está vazio.');
  if (DANGEROUS_EXTENSIONS.includes(extension)) {
    throw new CodedError('DANGEROUS_FILE_EXTENSION', `Extensão ${extension} não é permitida por segurança.`);
  }
  if (mediaType === 'ARQUIVO') {
    validateDocumentFile(question, name, file.size, heldCount);
    return;
  }
  const maxPhotos = question.maximo_fotos ?? 0;
  if (mediaType === 'FOTO' && maxPhotos > 0 && heldCount >= maxPhotos) {
    throw new CodedError('MAX_PHOTOS_EXCEEDED', `Esta pergunta permite no máximo ${maxPhotos} foto(s).`);
  }
  if (file.size > MAX_IMAGE_SIZE_MB * BYTES_PER_MB) {
    throw new CodedError('IMAGE_FILE_TOO_LARGE', `Imagem excede o limite de ${MAX_IMAGE_SIZE_MB} MB.`);
  }
  validateImageFileType(mediaType, extension, file.type);
}

function validateDocumentFile(question: FileLimits, name: string, size: number, heldCount: number): void {
  const maxFiles = Math.max(1, question.maximo_arquivos ?? 1);
  if (heldCount >= maxFiles) {
    throw new CodedError('MAX_FILES_EXCEEDED', `Esta pergunta permite no máximo ${maxFiles} arquivo(s).`);
  }
  const maxMb = Math.min(MAX_FILE_SIZE_MB, Math.max(1, question.tamanho_maximo_mb ?? DEFAULT_FILE_SIZE_MB));
  if (size > maxMb * BYTES_PER_MB) {
    throw new CodedError('FILE_TOO_LARGE', `Arquivo excede o limite de ${Math.round(maxMb)} MB.`);
  }
  if (!hasAllowedFileExtension(name, question.tipos_permitidos)) {
    const categories = fileCategoriesOrDefault(question.tipos_permitidos).join(', ');
    throw new CodedError('FILE_CATEGORY_NOT_ALLOWED', `Tipo de arquivo não permitido (${categories}).`);
  }
}

/** Cameras may leave out a photo's extension or MIME type, but whatever is present must belong to an image. */
function validateImageFileType(mediaType: MediaItem['tipo'], extension: string, type: string): void {
  const mimeType = type.replace(/;.*$/s, '').trim().toLowerCase();
  if (mediaType === 'ASSINATURA' && mimeType !== 'image/png') {
    throw new CodedError('INVALID_MEDIA_TYPE', 'Assinatura deve ser gerada em PNG.');
  }
  const isImage =
    (!extension || IMAGE_EXTENSIONS.includes(extension)) &&
    (!mimeType || IMAGE_MIME_TYPES.includes(mimeType));
  if (!isImage) {
    throw new CodedError('INVALID_MEDIA_TYPE', 'Formato de imagem inválido (use JPEG, PNG ou WEBP).');
  }
}

/** Throws for photos that the server would always refuse. Names aren't checked, as cameras choose them. */
export async function assertPhotoCanBeUploaded(question: FileLimits, photo: Blob): Promise<void> {
  const type = (await withDetectedImageType(photo))?.type ?? 'application/octet-stream';
  validateAttachmentFile(question, 'FOTO', { name: '', type, size: photo.size }, 0);
}

const NOT_SAVED_TEXTS = {
  FOTO: { unconfirmed: 'A gravação da foto ainda não foi confirmada.', refused: 'A foto não foi confirmada' },
  ARQUIVO: {
    unconfirmed: 'A gravação do arquivo ainda não foi confirmada.',
    refused: 'O arquivo não foi confirmado',
  },
};

/** Explains why a photo or file wasn't saved; null if access to the phone's storage isn't the reason. */
export function mediaSaveErrorText(
  failure: unknown,
  kind: keyof typeof NOT_SAVED_TEXTS = 'FOTO',
): string | null {
  const { unconfirmed, refused } = NOT_SAVED_TEXTS[kind];
  if (isVaultLockedError(failure)) {
    return `Acesso local bloqueado. Desbloqueie o aplicativo para continuar. ${unconfirmed}`;
  }
  if (mustValidateAccessOnline(failure)) {
    return `Não foi possível autorizar a gravação local. ${refused}; valide o acesso sem apagar os dados.`;
  }
  return null;
}
