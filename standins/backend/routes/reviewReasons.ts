/** The reasons that a Portal lets reviewers choose for their decisions. */
import { randomUUID } from 'node:crypto';
import type { ReviewReason } from '../../../src/form/records/reviewRecords';
import { either, hasPermission } from '../access';
import type { Portal } from '../data/backendData';
import type { Api } from '../http/api';
import { Body } from '../http/body';
import { conflict, forbidden, notFound, refusedValue } from '../http/failures';

/**
 * `Partial` makes a lookup possibly undefined, which stands for a missing or unknown `acao`.
 */
const ALLOWED_BY: Partial<Record<string, keyof ReviewReason>> = {
  APROVAR: 'permite_aprovacao',
  REPROVAR: 'permite_reprovacao',
  SOLICITAR_AJUSTE: 'permite_solicitar_correcao',
};

export function addReviewReasonRoutes(api: Api): void {
  const mayManage = hasPermission('REVISOES_MOTIVOS_GERENCIAR');
  const mayChoose = either(mayManage, hasPermission('REVISOES_ALTERAR'), hasPermission('REVISOES_FINALIZAR'));
  // Sorts a copy, as the map itself stays in order of insertion.
  const inOrder = ({ motivos_revisao }: Portal) =>
    [...motivos_revisao.values()].sort((a, b) => a.ordem - b.ordem);

  api.guarded('GET /revisao-motivos', mayChoose, (caller, { query }) => {
    const allowedBy = ALLOWED_BY[query.acao ?? ''];
    // Without a known `acao` the list isn't limited to one decision, and only those who manage
    // reasons may see that. For `REPROVAR`, everyone admitted gets the reasons with
    // `permite_reprovacao`.
    if (!allowedBy && !mayManage(caller)) throw forbidden();
    return {
      data: inOrder(caller.portal).filter(
        (reason) => (query.ativo !== 'true' || reason.ativo) && (!allowedBy || reason[allowedBy]),
      ),
    };
  });

  api.guarded('POST /revisao-motivos', mayManage, ({ portal }, request, reply) => {
    const members = readReason(request.body);
    assertCodeIsFree(portal, members.codigo);
    // Puts the new reason last. This relies on the positions running from 1 to the number of
    // reasons without gaps, which deleting and reordering preserve.
    const reason = { id: randomUUID(), ...members, ordem: portal.motivos_revisao.size + 1 };
    portal.motivos_revisao.set(reason.id, reason);
    reply.code(201);
    return { data: reason };
  });

  api.guarded('PUT /revisao-motivos/:id', mayManage, ({ portal }, { params, body }) => {
    const reason = portal.motivos_revisao.get(params.id);
    if (!reason) throw notFound();
    const members = readReason(body);
    assertCodeIsFree(portal, members.codigo, reason);
    // Changes the stored object in place. The members contain neither `id` nor `ordem`, so both
    // survive an edit.
    return { data: Object.assign(reason, members) };
  });

  api.guarded('DELETE /revisao-motivos/:id', mayManage, ({ portal }, { params }) => {
    portal.motivos_revisao.delete(params.id);
    // Closes the gap: after deleting the second of three, the third moves to 2. Otherwise the next
    // new reason would get position 3 as well. An unknown id changes nothing.
    for (const [index, reason] of inOrder(portal).entries()) reason.ordem = index + 1;
  });

  api.guarded('POST /revisao-motivos/reordenar', mayManage, ({ portal }, request) => {
    const ids = new Body(request.body).value('ids');
    const reasons = Array.isArray(ids) ? ids.map((id) => portal.motivos_revisao.get(id)) : [];
    // The list must name every reason exactly once. For reasons a and b, the ids a, a fail by the
    // size of the set, and an unknown id fails as undefined. The ids a, a, b pass both of these
    // tests and fail only by their length, below.
    const isWholeSet = new Set(reasons).size === portal.motivos_revisao.size && !reasons.includes(undefined);
    if (!isWholeSet || reasons.length !== portal.motivos_revisao.size) {
      throw conflict('A lista de motivos mudou. Abra a página novamente.');
    }
    for (const [index, reason] of reasons.entries()) if (reason) reason.ordem = index + 1;
  });
}

function readReason(requestBody: unknown): Omit<ReviewReason, 'id' | 'ordem'> {
  const body = new Body(requestBody);
  // Upper case comes before the check for duplicates, so `atraso` and `ATRASO` count as the same
  // code.
  const codigo = body.text('codigo').toUpperCase();
  if (/\s/.test(codigo)) throw refusedValue('O código não pode ter espaços.', 'codigo');
  const allowed = {
    permite_aprovacao: body.boolean('permite_aprovacao'),
    permite_reprovacao: body.boolean('permite_reprovacao'),
    permite_solicitar_correcao: body.boolean('permite_solicitar_correcao'),
  };
  // A reason without any of these flags could never be used, since each decision looks for its own
  // flag.
  if (!Object.values(allowed).includes(true)) throw refusedValue('Permita ao menos uma decisão.');
  return {
    codigo,
    nome: body.text('nome'),
    descricao: body.optionalText('descricao'),
    ...allowed,
    exige_comentario: body.boolean('exige_comentario'),
    ativo: body.boolean('ativo'),
  };
}

/**
 * `own` is the stored object being edited, compared by identity, so that a reason can keep its
 * code.
 */
function assertCodeIsFree({ motivos_revisao }: Portal, code: string, own?: ReviewReason): void {
  for (const reason of motivos_revisao.values()) {
    if (reason !== own && reason.codigo === code) throw conflict('Já existe um motivo com este código.');
  }
}
