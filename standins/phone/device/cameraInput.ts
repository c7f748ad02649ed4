import type { Camera } from '../safe/camera';

async function toJpeg(picture: File): Promise<Blob> {
  if (picture.type === 'image/jpeg') return picture;
  const image = await createImageBitmap(picture);
  const canvas = new OffscreenCanvas(image.width, image.height);
  canvas.getContext('2d')?.drawImage(image, 0, 0);
  return canvas.convertToBlob({ type: 'image/jpeg' });
}

/**
 * A file input that asks for the camera lets the user pick a picture; the page then gets it as from the shell's
 * camera. It hears of it only once the original is kept.
 */
export function deliverPhotos(camera: Camera) {
  const own = new WeakSet<Event>();

  async function deliver(input: HTMLInputElement) {
    const photos = new DataTransfer();
    for (const picture of input.files ?? []) {
      const photo = await toJpeg(picture);
      const name = await camera.keep(await photo.arrayBuffer());
      photos.items.add(new File([photo], name, { type: 'image/jpeg' }));
    }
    input.files = photos.files;
    for (const type of ['input', 'change']) {
      const event = new Event(type, { bubbles: true });
      own.add(event);
      input.dispatchEvent(event);
    }
  }

  function intercept(event: Event) {
    const input = event.target;
    if (own.has(event) || !(input instanceof HTMLInputElement) || !input.files?.length) return;
    if (input.accept !== 'image/*' || input.getAttribute('capture') !== 'environment') return;
    event.stopImmediatePropagation();
    if (event.type === 'change') void deliver(input);
  }
  window.addEventListener('input', intercept, true);
  window.addEventListener('change', intercept, true);
}
