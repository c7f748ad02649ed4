/**
 * State of the lightbox, kept by the screen that opens it. That screen updates `index` when the user chooses another
 * image.
 */
export interface LightboxPreview<Item extends LightboxItem = LightboxItem> {
  items: Item[];
  index: number;
  title?: string;
}

export interface LightboxItem {
  /** Without an id, nothing is downloaded. */
  id?: string;
  _previewTitle?: string;
  /** URL of an image that the page already shows, such as a local file: it isn't downloaded again. */
  _shownUrl?: string;
}

export function lightboxTitle({ items, index, title }: LightboxPreview): string {
  return items[index]?._previewTitle?.trim() || title || 'Visualização de evidência';
}

/** Wraps around: the last image is followed by the first. */
export function neighbourImageIndex({ items, index }: LightboxPreview, step: 1 | -1): number {
  return (index + step + items.length) % items.length;
}
