/**
 * Draws the images of the sample data. Text is drawn as lines, too, as loading the machine's fonts takes longer than
 * everything else together.
 */
import sharp, { type Sharp } from 'sharp';

/** Lines of each letter, with its width. The base line is at y = 120. */
const LETTERS: Record<string, { width: number; path: string }> = {
  a: { width: 60, path: 'M60 60v60M60 90a30 30 0 1 1-60 0a30 30 0 1 1 60 0' },
  á: { width: 60, path: 'M60 60v60M60 90a30 30 0 1 1-60 0a30 30 0 1 1 60 0M30 36l12-16' },
  b: { width: 60, path: 'M0 20v100M0 90a30 30 0 1 1 60 0a30 30 0 1 1-60 0' },
  ê: { width: 58, path: 'M2 90h56a28 30 0 1 0-8 21M16 38l14-14l14 14' },
  i: { width: 0, path: 'M0 62v58M0 34v.1' },
  p: { width: 60, path: 'M0 62v90M0 90a30 30 0 1 1 60 0a30 30 0 1 1-60 0' },
  s: { width: 46, path: 'M44 68C34 56 4 58 4 75C4 92 46 86 46 104C46 124 10 123 0 110' },
};

/**
 * Places the letters side by side, starting at `x`, with a gap of 30 after each. For "ipê" at 190,
 * the letters start at 190, 220 and 310, and the last ends at 368. A character that LETTERS lacks
 * draws nothing and leaves just the gap.
 */
function drawWord(text: string, x: number, color: string): string {
  let left = x;
  // Spreading the text splits it by code points, so an accented letter must be a single character
  // to match its key.
  const letters = [...text].map((letter) => {
    const { width, path } = LETTERS[letter] ?? { width: 0, path: '' };
    const drawn = `<path d="${path}" transform="translate(${left} 0)"/>`;
    left += width + 30;
    return drawn;
  });
  return `<g fill="none" stroke="${color}" stroke-width="14" stroke-linecap="round" stroke-linejoin="round">${letters.join('')}</g>`;
}

const THRUSH = `
  <path d="M14 96C20 52 56 30 92 40C100 24 128 22 134 44L152 52L134 58C132 104 96 128 60 122C40 118 26 122 8 138Z" fill="#b45309"/>
  <path d="M60 122C96 128 132 104 134 58C112 66 70 78 60 122Z" fill="#f59e0b"/>
  <circle cx="116" cy="46" r="5" fill="#fff"/>`;

/**
 * One petal, turned around the centre of the flower in steps of 72 degrees. The middle comes last,
 * to cover the inner ends of the petals.
 */
const FLOWER = [0, 72, 144, 216, 288]
  .map(
    (angle) => `<ellipse cx="80" cy="42" rx="24" ry="34" transform="rotate(${angle} 80 82)" fill="#eab308"/>`,
  )
  .concat('<circle cx="80" cy="82" r="16" fill="#166534"/>')
  .join('');

/**
 * In the order in which createSamplePortals hands them out: first the supermarkets, then the
 * buildings. `width` must leave room for the word, which begins at 190: "sabiá" ends at 536 of
 * 552, "ipê" at 368 of 400. A longer text needs a larger width.
 */
const LOGOS = [
  { sign: THRUSH, text: 'sabiá', color: '#7c2d12', width: 552 },
  { sign: FLOWER, text: 'ipê', color: '#166534', width: 400 },
];

/** Draws a shelf with goods, like a photo that workers take. */
function drawShelf(boards: number, colors: string[]): string {
  // Eight items for each board; the colors repeat in turn.
  const goods = Array.from({ length: boards * 8 }, (_, index) => {
    // The heights look irregular but are the same each time, from 70 to 119: index 0 gives 70,
    // index 1 gives 107, index 2 gives 94.
    const [x, height] = [40 + (index % 8) * 92, 70 + ((index * 37) % 50)];
    // The items stand on the upper edge of their plank, which is 16 thick. With three boards, the
    // first row stands at 200 - 16 = 184 and the second at 384. With four boards 134 remain above
    // each plank, enough for the tallest item; five would leave only 104.
    const base = (Math.floor(index / 8) + 1) * (600 / boards) - 16;
    return `<rect x="${x}" y="${base - height}" width="76" height="${height}" rx="8" fill="${colors[index % colors.length]}"/>`;
  });
  const planks = Array.from(
    { length: boards },
    (_, index) => `<rect y="${(index + 1) * (600 / boards) - 16}" width="800" height="16" fill="#78716c"/>`,
  );
  // SVG paints in document order, so the background has to come first.
  return `<rect width="800" height="600" fill="#e7e5e4"/>${goods.join('')}${planks.join('')}`;
}

const PHOTOS = [
  drawShelf(3, ['#dc2626', '#f59e0b', '#16a34a']),
  drawShelf(4, ['#2563eb', '#f1f5f9', '#7c3aed']),
];

const SIGNATURE =
  '<path d="M30 110C60 20 90 20 80 90S120 60 140 70S150 110 180 60S220 110 250 80S330 50 370 90" fill="none" stroke="#111827" stroke-width="4" stroke-linecap="round"/>';

export interface SamplePictures {
  /** Logo and icon of each sample Portal. */
  portals: { logo: Buffer; icon: Buffer }[];
  photos: Buffer[];
  signature: Buffer;
  illustration: Buffer;
}

/**
 * Holds the promise and not its result, so that callers who ask while the drawing is still going
 * on share it, too.
 */
let drawn: Promise<SamplePictures> | undefined;

/** Drawn once per process, and shared by all backends in it. */
export function getSamplePictures(): Promise<SamplePictures> {
  drawn ??= drawAllPictures();
  return drawn;
}

async function drawAllPictures(): Promise<SamplePictures> {
  // Promise.all keeps the order of its input, so `portals` matches LOGOS whichever picture is
  // finished first.
  const [portals, photos, signature, illustration] = await Promise.all([
    Promise.all(
      LOGOS.map(async ({ sign, text, color, width }) => ({
        logo: await renderSvg(width, 160, sign + drawWord(text, 190, color))
          .png()
          .toBuffer(),
        icon: await renderSvg(160, 160, sign).png().toBuffer(),
      })),
    ),
    Promise.all(PHOTOS.map((photo) => renderSvg(800, 600, photo).jpeg().toBuffer())),
    renderSvg(400, 140, SIGNATURE).png().toBuffer(),
    renderSvg(800, 600, drawShelf(2, ['#16a34a', '#65a30d', '#ea580c']))
      .jpeg()
      .toBuffer(),
  ]);
  return { portals, photos, signature, illustration };
}

/**
 * Leaves the output format to the caller. Logos, icons and the signature have no background and
 * become PNG, which keeps transparency; the shelves fill their whole area and can be JPEG.
 */
function renderSvg(width: number, height: number, content: string): Sharp {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${content}</svg>`;
  return sharp(Buffer.from(svg));
}
