/** Draws a list's rows as a PDF report, with logo, filters, author and date. */
import { jsPDF } from 'jspdf';
import { autoTable } from 'jspdf-autotable';
import { formatExportDateTime } from '../exports/files/exportTexts';
import type { GridPdfBranding } from './gridPdfBranding';
import { FONT_SIZE, type GridPdfColumn } from './gridPdfColumns';
import { type GridFilterSummary, type GridPdfFilter, PAGE_MARGIN, planGridPdfLayout } from './gridPdfLayout';
import { fitPngInBox, type ImageSize } from './pngImages';
import { toPdfPrintableText } from './toPdfPrintableText';

export interface GridPdfRequest {
  title: string;
  portalName: string;
  generatedBy: string;
  generatedAt: Date;
  timezone: string;
  /**
   * Their order sets the order of the cells in `rows` and of the computed widths. The printed
   * table has the row number before them, so column 0 here is column 1 there.
   */
  columns: GridPdfColumn[];
  /** Cell texts of each record, in the order of the columns. */
  rows: string[][];
  filters: GridPdfFilter[];
  branding: GridPdfBranding;
  /**
   * Handed to jsPDF as it is: unlike the printed texts, it keeps characters that the PDF's fonts
   * lack.
   */
  filename: string;
  /** Number of records, and the columns that identify them. Not printed. */
  recordCount?: number;
  identityColumnKeys?: string[];
  /** Called just before the file is saved. If it returns false, nothing is saved. */
  beforeDownload?: () => boolean | Promise<boolean>;
}

const PRODUCT_NAME = 'Tovalin';
const TEAL: [number, number, number] = [0, 121, 107];

/** Width beside the title, for the logo on the left and the filters on the right. */
const SIDE_WIDTH = 180;
const HEADER_TOP = 10;
/**
 * The header has to end above this line. The logo's box ends at 10 + 32 = 42, and the Portal's
 * name has its baseline at 49.
 */
const TABLE_TOP = 58;
const HEADER_LOGO: ImageSize = { width: 78, height: 32 };
const FOOTER_MARK: ImageSize = { width: 58, height: 16 };

/** Creates and saves a PDF report. Returns false if `beforeDownload` prevented that. */
export async function exportGridPdf(request: GridPdfRequest): Promise<boolean> {
  // Drawing comes first, so that `beforeDownload` decides as late as possible and notices what
  // changed in the meantime. If drawing fails, it isn't called at all.
  const pdf = await drawGridPdf(request);
  if (request.beforeDownload && !(await request.beforeDownload())) return false;
  pdf.save(request.filename);
  return true;
}

/** Replaces characters that the PDF's fonts lack, in all texts of the report. */
function withPrintableTexts(request: GridPdfRequest): GridPdfRequest {
  // Copies what it changes, so the caller's request keeps its original texts. Column keys, time
  // zone and filename pass through unchanged.
  return {
    ...request,
    title: toPdfPrintableText(request.title),
    portalName: toPdfPrintableText(request.portalName),
    generatedBy: toPdfPrintableText(request.generatedBy),
    columns: request.columns.map((column) => ({ ...column, label: toPdfPrintableText(column.label) })),
    rows: request.rows.map((row) => row.map(toPdfPrintableText)),
    filters: request.filters.map(({ label, value }) => ({
      label: toPdfPrintableText(label),
      value: toPdfPrintableText(value),
    })),
  };
}

export async function drawGridPdf(originalRequest: GridPdfRequest): Promise<jsPDF> {
  // Must come before measuring, as a replacement can change a text's width or remove characters.
  const request = withPrintableTexts(originalRequest);
  // A separate document does the measuring, because the paper of the real one depends on the
  // result. Its font size must stay at `FONT_SIZE`: the layout expects widths at that size and
  // scales them itself.
  const ruler = new jsPDF({ unit: 'pt' }).setFontSize(FONT_SIZE);
  const layout = planGridPdfLayout(request, (text, isHeading) =>
    ruler.setFont('helvetica', isHeading ? 'bold' : 'normal').getTextWidth(text),
  );
  const { fontSize, cellPadding, rowNumberWidth, columnWidths, filters } = layout;
  // The unit must be points, like all lengths of the layout.
  const pdf = new jsPDF({
    unit: 'pt',
    orientation: layout.orientation,
    format: layout.pageFormat,
    compress: true,
  });

  // Drawn while the first page is the current one, so later pages have no header. That is why the
  // table starts at 58 on the first page, but at 34 on the others.
  drawHeader(pdf, request, filters);
  // The widths and `rowNumberWidth` together fill the page between its margins. Empty and missing
  // cells become a dash. The bottom margin of 40 keeps rows above the footer's line, which is 28
  // from the edge.
  autoTable(pdf, {
    head: [['Nº', ...request.columns.map((column) => column.label)]],
    body: request.rows.map((row, index) => [
      index + 1,
      ...request.columns.map((_column, cell) => row[cell] || '—'),
    ]),
    startY: TABLE_TOP,
    margin: { top: 34, right: PAGE_MARGIN, bottom: 40, left: PAGE_MARGIN },
    tableWidth: columnWidths.reduce((sum, width) => sum + width, rowNumberWidth),
    rowPageBreak: 'avoid',
    styles: { fontSize, cellPadding, valign: 'top', lineWidth: 0.3, lineColor: 225 },
    headStyles: { fillColor: TEAL, textColor: 255, fontStyle: 'bold' },
    columnStyles: Object.fromEntries([
      [0, { cellWidth: rowNumberWidth, halign: 'right' }],
      ...columnWidths.map((cellWidth, index) => [index + 1, { cellWidth }]),
    ]),
  });
  if (filters.needsAppendix) drawFilterAppendix(pdf, filters);
  // Comes last, because each footer states the total number of pages, including those of the
  // appendix.
  drawFooters(pdf, request);
  return pdf;
}

function drawHeader(pdf: jsPDF, { title, portalName, branding }: GridPdfRequest, filters: GridFilterSummary) {
  const pageWidth = pdf.internal.pageSize.getWidth();
  const { headerLogoDataUrl, source } = branding;
  if (headerLogoDataUrl) {
    // A logo of 1000 × 200 becomes 78 × 15.6 and is centred in its box, at y = 10 + (32 - 15.6) /
    // 2 = 18.2.
    const { width, height } = fitPngInBox(headerLogoDataUrl, HEADER_LOGO);
    const x = PAGE_MARGIN + (HEADER_LOGO.width - width) / 2;
    const y = HEADER_TOP + (HEADER_LOGO.height - height) / 2;
    pdf.addImage(headerLogoDataUrl, 'PNG', x, y, width, height);
  } else {
    pdf.setFontSize(10).text(PRODUCT_NAME, PAGE_MARGIN, 29);
  }

  // the Portal's name isn't needed beside the Portal's own logo
  const name = portalName.trim();
  if (source !== 'portal' && name && name !== PRODUCT_NAME) {
    // The size is set before `getFirstLine` runs, so the name is cut by its width at 7 points.
    pdf.setFontSize(7).text(getFirstLine(pdf, name, SIDE_WIDTH), PAGE_MARGIN, 49);
  }

  drawTitle(pdf, title || '—', pageWidth);

  // `drawTitle` leaves a bold font of another size. This has to be reset before the filters are
  // split, as the split depends on the current font.
  pdf.setFont('helvetica', 'normal').setFontSize(8);
  const lines: string[] = pdf.splitTextToSize(`Filtros: ${filters.compactText}`, SIDE_WIDTH);
  // with more than two lines, the text starts higher, so that it doesn't overlap the table
  const firstLineY = Math.min(38, TABLE_TOP - 6 - (lines.length - 1) * pdf.getLineHeight());
  // One or two lines start at 38. With three lines of 9.2 points each, the first starts at 58 - 6
  // - 18.4 = 33.6.
  pdf.text(lines, pageWidth - PAGE_MARGIN, firstLineY, { align: 'right' });
}

/** Shrinks a long title, so that it doesn't overlap the logo or the filters. */
function drawTitle(pdf: jsPDF, title: string, pageWidth: number) {
  // The title is measured in this font, and the formula below scales down from the same 15 points.
  pdf.setFont('helvetica', 'bold').setFontSize(15);
  // The title is centred, so the side width is subtracted on both sides. Portrait A4 leaves 595.28
  // - 416 - 10 = 169.28 points.
  const room = pageWidth - 2 * (PAGE_MARGIN + SIDE_WIDTH) - 10;
  // With 169.28 points of room, a title 200 wide gets a size of about 12.7. One that is 300 wide
  // would need 8.5, so it stays at 10 and wraps at `maxWidth`.
  const fontSize = Math.max(10, Math.min(15, (15 * room) / pdf.getTextWidth(title)));
  pdf.setFontSize(fontSize).text(title, pageWidth / 2, 29, { align: 'center', maxWidth: room });
}

/**
 * Measures with the font that is set at the moment, so callers set theirs first. Whatever doesn't
 * fit on the first line is dropped.
 */
function getFirstLine(pdf: jsPDF, text: string, width: number): string {
  const [line = ''] = pdf.splitTextToSize(text, width) as string[];
  return line;
}

function drawFilterAppendix(pdf: jsPDF, { filters }: GridFilterSummary) {
  // The appendix has its own paper size, whatever the table uses. Its further pages are the same,
  // so width and height are read just once.
  pdf.addPage('a4', 'portrait');
  const { width, height } = pdf.internal.pageSize;
  pdf.setFont('helvetica', 'bold').setFontSize(15);
  pdf.text('Filtros aplicados', width / 2, 42, { align: 'center' });
  pdf.setFont('helvetica', 'normal').setFontSize(9);
  let y = 68;
  for (const { label, value } of filters) {
    const lines: string[] = pdf.splitTextToSize(`${label}: ${value}`, width - 2 * PAGE_MARGIN);
    for (const line of lines) {
      // Checked for each line rather than each filter, so a long filter can continue on the next
      // page. There the text starts higher, as the heading isn't repeated.
      if (y > height - 46) {
        pdf.addPage('a4', 'portrait');
        y = 38;
      }
      pdf.text(line, PAGE_MARGIN, y);
      y += 12;
    }
    y += 5;
  }
}

function drawFooters(pdf: jsPDF, request: GridPdfRequest) {
  const { generatedAt, timezone, generatedBy, branding } = request;
  const pages = pdf.getNumberOfPages();
  for (let page = 1; page <= pages; page += 1) {
    pdf.setPage(page);
    // Read for each page, because a landscape or A3 table may be followed by portrait A4 pages of
    // the appendix.
    const { width, height } = pdf.internal.pageSize;
    const right = width - PAGE_MARGIN;
    pdf.setDrawColor(190).line(PAGE_MARGIN, height - 28, right, height - 28);
    pdf.setFont('helvetica', 'normal').setFontSize(7);
    const text = `Gerado em ${formatExportDateTime(generatedAt, timezone)} · Fuso: ${timezone} | Usuário: ${generatedBy} · Página ${page} de ${pages}`;
    pdf.text(getFirstLine(pdf, text, width - 92), PAGE_MARGIN, height - 11);
    if (branding.footerMarkDataUrl) {
      const mark = fitPngInBox(branding.footerMarkDataUrl, FOOTER_MARK);
      // The mark ends 8 points above the page's edge. Being at most 16 high, it stays below the
      // line at 28.
      const [x, y] = [right - mark.width, height - 8 - mark.height];
      pdf.addImage(branding.footerMarkDataUrl, 'PNG', x, y, mark.width, mark.height);
    } else {
      pdf.text(PRODUCT_NAME, right, height - 11, { align: 'right' });
    }
  }
}
