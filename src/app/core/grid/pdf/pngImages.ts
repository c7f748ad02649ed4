/** Converts images to PNG data URLs, which PDF reports need, and reads their size. */

async function blobToPngDataUrl(blob: Blob): Promise<string> {
  const image = await createImageBitmap(blob).catch(() => {
    throw new Error('Não foi possível converter a imagem');
  });
  const canvas = document.createElement('canvas');
  canvas.width = image.width;
  canvas.height = image.height;
  const context = canvas.getContext('2d');
  if (!context) throw new Error('Canvas indisponível');
  context.drawImage(image, 0, 0);
  image.close();
  return canvas.toDataURL('image/png');
}

export async function fetchImageAsPngDataUrl(url: string): Promise<string> {
  const response = await fetch(url);
  if (!response.ok) throw new Error('Marca Tovalin indisponível');
  return blobToPngDataUrl(await response.blob());
}

/** Portal images may have another format, as they are stored as uploaded. */
export function toPngDataUrl(dataUrl: string): Promise<string> | string {
  return dataUrl.startsWith('data:image/png') ? dataUrl : fetchImageAsPngDataUrl(dataUrl);
}

export interface ImageSize {
  width: number;
  height: number;
}

/**
 * Returns the largest size that fits in the box and keeps the proportions, or the box itself if the image's size is
 * unknown.
 */
export function fitPngInBox(dataUrl: string, box: ImageSize): ImageSize {
  const size = readPngSize(dataUrl);
  if (!size) return box;
  const scale = Math.min(box.width / size.width, box.height / size.height);
  return { width: size.width * scale, height: size.height * scale };
}

/** Reads width and height, which are in the first 24 bytes of every PNG. */
function readPngSize(dataUrl: string): ImageSize | null {
  const base64 = dataUrl.slice(dataUrl.indexOf(',') + 1);
  let bytes: string;
  try {
    bytes = atob(base64.slice(0, 32));
  } catch {
    return null;
  }
  if (bytes.length < 24 || bytes.slice(1, 4) !== 'PNG') return null;
  const readNumber = (start: number) =>
    Array.from(bytes.slice(start, start + 4)).reduce((sum, byte) => sum * 256 + byte.charCodeAt(0), 0);
  const size = { width: readNumber(16), height: readNumber(20) };
  return size.width > 0 && size.height > 0 ? size : null;
}
