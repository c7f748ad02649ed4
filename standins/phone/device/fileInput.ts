/**
 * Simulates camera and file picker as Android activities, which return the files that the user has just chosen in the
 * browser. If the input asks for the camera, the shell first stores the originals, as the real one does.
 */
import type { OpenActivity } from '../activities';
import type { Camera } from '../secureStorage/camera';
import type { PhotoFiles } from './photoFiles';

async function toJpeg(picture: File): Promise<Blob> {
  if (picture.type === 'image/jpeg') return picture;
  const image = await createImageBitmap(picture);
  const canvas = new OffscreenCanvas(image.width, image.height);
  canvas.getContext('2d')?.drawImage(image, 0, 0);
  return canvas.convertToBlob({ type: 'image/jpeg' });
}

const isCameraInput = (input: HTMLInputElement) =>
  input.accept === 'image/*' && input.getAttribute('capture') === 'environment';

export function interceptFileInputs(camera: Camera, photoFiles: PhotoFiles, openActivity: OpenActivity) {
  const own = new WeakSet<Event>();

  async function takePhotos(input: HTMLInputElement) {
    const photos = new DataTransfer();
    for (const picture of input.files ?? []) {
      const photo = await toJpeg(picture);
      const name = await camera.storeOriginal(await photo.arrayBuffer());
      photos.items.add(await photoFiles.createFile(name, photo));
    }
    input.files = photos.files;
  }

  async function deliver(input: HTMLInputElement, types: string[]) {
    if (isCameraInput(input)) await takePhotos(input);
    for (const type of types) {
      const event = new Event(type, { bubbles: true });
      own.add(event);
      input.dispatchEvent(event);
    }
  }

  function intercept(event: Event) {
    const input = event.target;
    if (own.has(event) || !(input instanceof HTMLInputElement) || input.type !== 'file') return;
    event.stopImmediatePropagation();
    if (event.type === 'change') void openActivity(() => deliver(input, ['input', 'change']));
    if (event.type === 'cancel') void openActivity(() => deliver(input, ['cancel']));
  }
  for (const type of ['input', 'change', 'cancel']) window.addEventListener(type, intercept, true);
}
