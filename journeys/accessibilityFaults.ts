import type { Page } from '@playwright/test';

/**
 * Lists visible elements that are hard to use outdoors: a text contrast under 7:1, or controls less than 44 pixels
 * high. Disabled ones are left out.
 */
export function listAccessibilityFaults(page: Page): Promise<string[]> {
  return page.evaluate(() => {
    // ends running transitions, whose colours are only temporary
    for (const change of document.getAnimations()) if (change instanceof CSSTransition) change.finish();
    const brush = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true });

    /** Returns the luminance of colours painted over one another. */
    function luminanceOf(colours: string[]): number {
      if (!brush) throw new Error('This browser paints no colours.');
      for (const colour of colours) {
        brush.fillStyle = colour;
        brush.fillRect(0, 0, 1, 1);
      }
      const [red = 0, green = 0, blue = 0] = [...brush.getImageData(0, 0, 1, 1).data].map((value) => {
        const part = value / 255;
        return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
      });
      return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
    }

    function contrastOf(element: Element): number {
      const grounds: string[] = [];
      for (let part: Element | null = element; part; part = part.parentElement) {
        const { backgroundColor, backgroundImage } = getComputedStyle(part);
        // the contrast over an image or a gradient can't be computed: assumes the maximum
        if (backgroundImage !== 'none') return 21;
        grounds.unshift(backgroundColor);
      }
      const ground = luminanceOf(['white', ...grounds]);
      const text = luminanceOf(['white', ...grounds, getComputedStyle(element).color]);
      return (Math.max(ground, text) + 0.05) / (Math.min(ground, text) + 0.05);
    }

    const isVisibleAndEnabled = (element: Element) =>
      element.checkVisibility({ opacityProperty: true, visibilityProperty: true }) &&
      element.getBoundingClientRect().width > 1 &&
      !element.closest('[aria-hidden="true"], .Mui-disabled, :disabled');

    const hasOwnText = (element: Element) =>
      [...element.childNodes].some((node) => node.nodeType === Node.TEXT_NODE && node.textContent?.trim());
    const name = (element: Element) => element.getAttribute('aria-label') ?? element.textContent?.trim();

    const unreadable = [...document.body.querySelectorAll('*')]
      .filter((element) => hasOwnText(element) && isVisibleAndEnabled(element) && contrastOf(element) < 7)
      .map((element) => `"${name(element)}" has a contrast of ${contrastOf(element).toFixed(1)}`);

    // a checkbox's label and a field's frame can be touched, too
    const target = (control: Element) => control.closest('label, .MuiInputBase-root') ?? control;
    const controls =
      'a[href], button, input, textarea, [role="button"], [role="combobox"], [role="menuitem"]';
    const tooSmall = [...document.body.querySelectorAll(controls)]
      .filter(
        (control) => isVisibleAndEnabled(control) && target(control).getBoundingClientRect().height < 43.9,
      )
      .map((control) => `"${name(control)}" is ${target(control).getBoundingClientRect().height} px high`);
    return [...unreadable, ...tooSmall];
  });
}
