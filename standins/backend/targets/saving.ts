/** Creates and changes targets: for the client's form, the import and the removal. */
import { randomUUID } from 'node:crypto';
import type { ResponsibleRole, TargetEvent, TargetSave } from '../../../src/client/records/target';
import { isRecord } from '../../../src/text/data/records';
import type { Caller } from '../access';
import { currentResponsibleLinks, type ResponsibleLink, type Target } from '../data/targets';
import { Body } from '../http/body';
import { conflict, refusedValue } from '../http/failures';
import type { Service } from '../service';
import { addTargetEvent, describeTargetFields, findFieldChanges } from './history';
import { targetAccessOf } from './targetAccess';

/**
 * What a form or a spreadsheet row may set. The links have no end date, because `createTarget` and
 * `appendFormerLinks` set it.
 */
export interface TargetMembers extends Omit<TargetSave, 'responsaveis' | `responsavel_${string}`> {
  responsaveis: Omit<ResponsibleLink, 'vigente_ate'>[];
}

const ROLES: ResponsibleRole[] = ['PRINCIPAL', 'CORRESPONSAVEL', 'APOIO'];

/**
 * Turns untyped input into a complete set of members or throws. It needs no stored target, so
 * permissions and the uniqueness of the code are left to `assertMayChangeLinks` and
 * `assertCodeIsFree`.
 */
export function readTarget(requestBody: unknown): TargetMembers {
  const body = new Body(requestBody);
  return {
    codigo_externo: body.text('codigo_externo'),
    nome: body.text('nome'),
    ativo: body.boolean('ativo'),
    descricao: body.optionalText('descricao'),
    cpf_cnpj: body.optionalText('cpf_cnpj'),
    contato_nome: body.optionalText('contato_nome'),
    contato_telefone: body.optionalText('contato_telefone'),
    endereco: body.optionalText('endereco'),
    numero: body.optionalText('numero'),
    complemento: body.optionalText('complemento'),
    bairro: body.optionalText('bairro'),
    cidade: body.optionalText('cidade'),
    estado: body.optionalText('estado')?.toUpperCase() ?? null,
    cep: body.optionalText('cep'),
    ...checkNumberRanges({
      latitude: body.optionalNumber('latitude'),
      longitude: body.optionalNumber('longitude'),
      raio_tolerancia_metros: body.optionalNumber('raio_tolerancia_metros'),
    }),
    classificacao_ids: body.list('classificacao_ids').map(String),
    responsaveis: readResponsibles(body),
  };
}

type Numbers = Pick<Target, 'latitude' | 'longitude' | 'raio_tolerancia_metros'>;

/** The client's form doesn't check these ranges. */
function checkNumberRanges(numbers: Numbers): Numbers {
  const { latitude, longitude, raio_tolerancia_metros: radius } = numbers;
  // The limits themselves are valid: 90 passes and 90.5 is refused. A missing number counts as 0
  // here and so passes, but is still returned as null.
  if (Math.abs(latitude ?? 0) > 90) throw refusedValue('A latitude vai de -90 a 90.', 'latitude');
  if (Math.abs(longitude ?? 0) > 180) throw refusedValue('A longitude vai de -180 a 180.', 'longitude');
  if ((radius ?? 0) < 0) {
    throw refusedValue('O raio de tolerância não pode ser negativo.', 'raio_tolerancia_metros');
  }
  return numbers;
}

function readResponsibles(body: Body): TargetMembers['responsaveis'] {
  const links = body.list('responsaveis').map((link) => {
    // Looking the role up in `ROLES` gives it its type and also rejects unknown roles, as well as
    // entries that aren't objects.
    const papel = ROLES.find((role) => isRecord(link) && link.papel === role);
    if (!papel || !isRecord(link)) throw refusedValue('Informe os responsáveis.', 'responsaveis');
    return { usuario_id: String(link.usuario_id), papel };
  });
  // Counted before duplicates are dropped, so even the same user sent twice as `PRINCIPAL` is
  // refused.
  if (links.filter(({ papel }) => papel === 'PRINCIPAL').length > 1) {
    throw refusedValue('Há mais de um responsável principal.', 'responsaveis');
  }
  // Drops repeated pairs of role and user. One user with two different roles keeps both links.
  return [...new Map(links.map((link) => [linkKey(link), link])).values()];
}

/**
 * `assertMayChangeLinks` splits this key at the space and takes the second part as the user's id,
 * so the order and the separator must stay as they are.
 */
const linkKey = ({ usuario_id, papel }: { usuario_id: string; papel: string }) => `${papel} ${usuario_id}`;

/** Returns the values that only one of the lists has. */
const findDifferences = (a: string[], b: string[]) => [
  ...a.filter((value) => !b.includes(value)),
  ...b.filter((value) => !a.includes(value)),
];

/**
 * Refuses to add or remove inactive classifications, and users whom the caller may not link. Those that the target
 * already has don't prevent saving.
 */
export function assertMayChangeLinks(
  { data }: Service,
  caller: Caller,
  target: Target | null,
  members: TargetMembers,
) {
  const { portal } = caller;
  const reach = targetAccessOf(data, caller);
  const present = target ? currentResponsibleLinks(target) : [];
  // A changed role counts as one link removed and one added: from `APOIO u1` to `PRINCIPAL u1`,
  // both keys differ. The caller must therefore be allowed to link u1 for that too.
  const changedLinks = findDifferences(present.map(linkKey), members.responsaveis.map(linkKey));
  if (!changedLinks.every((key) => reach.mayLink(key.split(' ')[1] ?? ''))) {
    throw refusedValue('Há responsáveis que você não pode incluir nem retirar.', 'responsaveis');
  }
  const changedClassifications = findDifferences(target?.classificacao_ids ?? [], members.classificacao_ids);
  // An id that the portal doesn't know counts as inactive, so it can't be added.
  if (!changedClassifications.every((id) => portal.classificacoes.get(id)?.ativo)) {
    throw refusedValue(
      'Há classificações inativas, que não podem ser incluídas nem retiradas.',
      'classificacao_ids',
    );
  }
}

/** The codes of inactive targets can't be used again, either. */
export function assertCodeIsFree({ portal }: Caller, target: Target | null, code: string): void {
  for (const other of portal.alvos.values()) {
    // Compares objects, not ids, so that a target may keep its own code. Callers must pass the
    // stored target; a copy of it would conflict with the original.
    if (other !== target && other.codigo_externo === code) {
      throw conflict('Já existe um registro com este código.', 'TARGET_EXTERNAL_CODE_CONFLICT');
    }
  }
}

/**
 * Stores the target without checking anything, so `assertMayChangeLinks` and `assertCodeIsFree`
 * must run first.
 */
export function createTarget(
  service: Service,
  caller: Caller,
  members: TargetMembers,
  origem: TargetEvent['origem'],
): Target {
  const created_at = service.clock.timestamp();
  const target: Target = {
    id: randomUUID(),
    ...members,
    responsaveis: members.responsaveis.map((link) => ({ ...link, vigente_ate: null })),
    created_at,
    updated_at: created_at,
    registrado_por_usuario_id: caller.account.id,
    anexos: [],
    eventos: [],
  };
  caller.portal.alvos.set(target.id, target);
  addTargetEvent(service, target, caller, 'ALVO_CRIADO', { origem });
  return target;
}

/** Returns the changed target and the changes for its history, without storing them. */
export function previewTargetChange(
  { data, clock }: Service,
  { portal }: Caller,
  target: Target,
  { responsaveis, ...members }: Partial<TargetMembers>,
) {
  const updated_at = clock.timestamp();
  // Works on a copy, as the old values are still needed for the comparison below. Members that
  // aren't given keep their value.
  const next: Target = { ...target, ...members, updated_at };
  // Without `responsaveis` the links stay untouched, whereas an empty list ends all current ones.
  if (responsaveis) next.responsaveis = appendFormerLinks(target, responsaveis, updated_at);
  const alteracoes = findFieldChanges(
    describeTargetFields(data, portal, target),
    describeTargetFields(data, portal, next),
  );
  return { next, alteracoes };
}

/** If no value differs, stores nothing and adds nothing to the history. */
export function changeTarget(
  service: Service,
  caller: Caller,
  target: Target,
  members: Partial<TargetMembers>,
): void {
  const { next, alteracoes } = previewTargetChange(service, caller, target, members);
  // Leaves before the assignment, so `updated_at` doesn't change either.
  if (alteracoes.length === 0) return;
  // Writes into the stored object instead of replacing it, so the portal's map and other
  // references to this target see the change.
  Object.assign(target, next);
  addTargetEvent(service, target, caller, 'ALVO_ALTERADO', { alteracoes });
}

/** Returns the new responsible users, followed by all former ones with their end date. */
function appendFormerLinks(target: Target, next: TargetMembers['responsaveis'], now: string) {
  // If u1 goes from `APOIO` to `PRINCIPAL`, the result is the new link without an end, then the
  // `APOIO` link ended at `now`. A link that stays isn't repeated among the former ones. If a
  // former link returns, it gets a new entry, and the old one keeps its earlier end date.
  const kept = new Set(next.map(linkKey));
  const past = target.responsaveis
    .filter((link) => link.vigente_ate !== null || !kept.has(linkKey(link)))
    .map((link) => ({ ...link, vigente_ate: link.vigente_ate ?? now }));
  return [...next.map((link) => ({ ...link, vigente_ate: null })), ...past];
}
