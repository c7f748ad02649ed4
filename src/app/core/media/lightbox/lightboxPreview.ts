/** What a screen hands to the viewer, and keeps: the viewer only asks for another `index`. */
export interface LightboxPreview<Item extends LightboxItem = LightboxItem> {
  items: Item[];
  index: number;
  title?: string;
}

export interface LightboxItem {
  /** Without it there is nothing to load. */
  id?: string;
  _previewTitle?: string;
  /** Where the page shows the image already, be it the device's own: nothing is loaded then. */
  _shownUrl?: string;
}

export function lightboxTitle({ items, index, title }: LightboxPreview): string {
  return items[index]?._previewTitle?.trim() || title || 'Visualização de evidência';
}

/** The series has no end: after the last image comes the first. */
export function neighbourIndex({ items, index }: LightboxPreview, step: 1 | -1): number {
  return (index + step + items.length) % items.length;
}
