/** Crops a picture from the camera or gallery to the square that is uploaded as profile photo. */

export const PROFILE_PHOTO_TYPES = ['image/jpeg', 'image/png', 'image/webp'];
export const PROFILE_PHOTO_MAX_SIZE = 1024;
const PROFILE_PHOTO_MIN_SIZE = 512;

/** Area of a picture, in pixels of the original. */
export interface CropArea {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Side length in pixels of the square photo made from a crop area. */
export function profilePhotoOutputSize({ width, height }: Pick<CropArea, 'width' | 'height'>): number {
  const side = Math.floor(Math.min(width, height));
  return Math.min(Math.max(side, PROFILE_PHOTO_MIN_SIZE), PROFILE_PHOTO_MAX_SIZE);
}

export function assertProfilePhotoType({ type }: Pick<File, 'type'>): void {
  if (!PROFILE_PHOTO_TYPES.includes(type.toLowerCase())) {
    throw new Error('Use uma imagem JPEG, PNG ou WebP.');
  }
}

export function readFileAsDataUrl(file: File): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(new Error('Não foi possível ler a imagem selecionada.'));
    reader.readAsDataURL(file);
  });
}

export function loadImageElement(url: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image();
    image.onload = () => resolve(image);
    image.onerror = () => reject(new Error('Não foi possível ler a imagem selecionada'));
    image.src = url;
  });
}

/** Returns the chosen picture as a data URL, as the phone deletes the camera's file after the first read. */
export async function prepareProfilePhotoSource(file: File): Promise<string> {
  assertProfilePhotoType(file);
  // fails now if the browser can't create WebP images, not after the user has cropped the photo
  await encodeCanvasWebp(document.createElement('canvas'));
  const url = await readFileAsDataUrl(file);
  await loadImageElement(url);
  return url;
}

const UNSUPPORTED_BROWSER =
  'Este navegador não consegue preparar a foto do perfil. Altere-a em outro, como o Chrome, o Edge ou o Firefox.';

export function encodeCanvasWebp(canvas: HTMLCanvasElement): Promise<Blob> {
  return new Promise((resolve, reject) => {
    canvas.toBlob(
      (blob) => {
        if (blob?.type === 'image/webp') resolve(blob);
        // browsers that can't create WebP images, such as Safari, return a PNG without an error
        else reject(new Error(blob ? UNSUPPORTED_BROWSER : 'Não foi possível gerar o recorte da foto'));
      },
      'image/webp',
      0.92,
    );
  });
}

export async function renderCroppedPhoto(
  sourceUrl: string,
  { x, y, width, height }: CropArea,
): Promise<Blob> {
  // fast while the picture is on the page, as the browser reuses the decoded image
  const image = await loadImageElement(sourceUrl);
  const canvas = document.createElement('canvas');
  const side = profilePhotoOutputSize({ width, height });
  canvas.width = side;
  canvas.height = side;
  const context = canvas.getContext('2d');
  if (!context) throw new Error('Seu navegador não permite processar a foto');
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, x, y, width, height, 0, 0, side, side);
  return encodeCanvasWebp(canvas);
}

export async function buildProfilePhotoFile(sourceUrl: string, area: CropArea): Promise<File> {
  const photo = await renderCroppedPhoto(sourceUrl, area);
  return new File([photo], 'foto-perfil.webp', { type: photo.type });
}
