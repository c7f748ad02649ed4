/** Exports forms as signed files, and imports them into other Portals. */
import type { FastifyRequest } from 'fastify';
import { hasPermission } from '../../access';
import { createFormPackage, type FormPackage } from '../../forms/packages/content';
import { isPackageFile, parsePackageDocument, renderHtml, renderXml } from '../../forms/packages/documents';
import { importFormPackage } from '../../forms/packages/import';
import { previewFormPackage } from '../../forms/packages/preview';
import { PackageSeal } from '../../forms/packages/seal';
import { findForm } from '../../forms/settings';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { Failure, refusedValue } from '../../http/failures';
import { MB, readUploadedFile, sendDownload } from '../../http/uploads';

/**
 * Limits exports and uploads alike, so a file that was small enough to be exported is not too
 * large to be imported again.
 */
const LARGEST_PACKAGE = 40 * MB;

const FORMATS = {
  html: { write: renderHtml, tipo: 'text/html; charset=utf-8' },
  xml: { write: renderXml, tipo: 'application/xml; charset=utf-8' },
};

/**
 * Both import routes read the upload through the same function, so a preview and the import after
 * it apply the same checks to the file.
 */
export function addFormPackageRoutes(api: Api): void {
  const { service } = api;
  // The routes registered by one call share this seal: the export closes files with it and the
  // imports open them. A file closed by another call's seal is refused.
  const seal = new PackageSeal();
  const mayExchange = hasPermission('FORMULARIOS_IMPORTAR_EXPORTAR');

  api.guarded('GET /formularios/:id/exportar', mayExchange, ({ portal }, { params, query }, reply) => {
    const form = findForm(portal, params.id);
    // The choice is limited to the keys of the format table, so the lookup below can't miss.
    // Without a format in the query, HTML is used.
    const format = new Body(query, { formato: 'html' }).choice('formato', ['html', 'xml']);
    const { write, tipo } = FORMATS[format];
    const bytes = seal.close(write(createFormPackage(portal, form)));
    // Measured after sealing, so that the signature counts towards the limit as it does on upload.
    if (bytes.length > LARGEST_PACKAGE) {
      throw new Failure(413, 'PAYLOAD_TOO_LARGE', 'As imagens deste formulário não cabem em um pacote.');
    }
    const file = { bytes, tipo, updated_at: form.updated_at };
    return sendDownload(reply, file, `tovalin-formulario-${form.codigo}.${format}`);
  });

  api.guarded('POST /formularios/importar/preview', mayExchange, async ({ portal }, request) => ({
    data: previewFormPackage(portal, await readPackage(request)),
  }));

  api.guarded('POST /formularios/importar', mayExchange, async ({ portal }, request, reply) => {
    // The file is read and checked before the mappings are, so a bad file is reported first if
    // both are wrong.
    const sent = await readPackage(request);
    const { id, nome, codigo } = importFormPackage(service, portal, sent, readMappings(request));
    reply.code(201);
    return { data: { formulario: { id, nome, codigo } } };
  });

  // The order matters: the kind of file is checked first, then the seal, and only what the seal
  // returns is parsed. The parser thus never sees content whose signature was refused.
  async function readPackage(request: FastifyRequest): Promise<FormPackage> {
    const file = await readUploadedFile(request, 'arquivo', LARGEST_PACKAGE);
    if (!isPackageFile(file))
      throw new Failure(422, 'INVALID_FILE_TYPE', 'Selecione um pacote .html ou .xml.');
    return parsePackageDocument(seal.open(file));
  }
}

/**
 * The mappings arrive as JSON in a text field of the upload. If the field is absent, `String`
 * gives "undefined", which isn't JSON, so a missing field ends in the same refusal as a malformed
 * one.
 */
function readMappings(request: FastifyRequest): Body {
  const { mapeamentos } = request.body as { mapeamentos?: { value?: unknown } };
  try {
    return new Body(JSON.parse(String(mapeamentos?.value)));
  } catch {
    throw refusedValue('Os dados da importação não puderam ser lidos.', 'mapeamentos');
  }
}
