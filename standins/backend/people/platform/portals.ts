/** Portals in the administration of the platform. Deleting one only deactivates it. */
import { randomUUID } from 'node:crypto';
import type { PlatformPortal, StorageUsage } from '../../../../src/client/records/people/platform';
import { isOpenExecutionStatus } from '../../../../src/form/access/executionAccess';
import type { BackendData, Portal } from '../../data/backendData';
import type { Body } from '../../http/body';
import { conflict, refusedValue } from '../../http/failures';
import type { Service } from '../../service';
import { endForbiddenSessions } from '../../sessions';
import { isActiveMember, membersOf } from '../members';
import { ADMINISTRATOR_PROFILE, emptyPortal } from './emptyPortal';

/**
 * The flag and the reasons come from one call, so they agree. removePortal evaluates the same
 * reasons again, as they may have changed since this record was read.
 */
export function platformPortalRecord(data: BackendData, portal: Portal): PlatformPortal {
  const bloqueios_exclusao = findDeletionBlockers(data, portal);
  return {
    id: portal.id,
    nome: portal.nome,
    nome_fantasia: portal.nome_fantasia,
    cnpj: portal.cnpj,
    ativo: portal.ativo,
    alvo_anexo_tamanho_max_mb: portal.alvo_anexo_tamanho_max_mb,
    alvo_anexo_quantidade_max: portal.alvo_anexo_quantidade_max,
    usuarios_vinculados_count: membersOf(data, portal).length,
    pode_excluir: bloqueios_exclusao.length === 0,
    bloqueios_exclusao,
  };
}

/**
 * Returns texts ready to show, and an empty list if the Portal can be deleted.
 */
function findDeletionBlockers(data: BackendData, portal: Portal): string[] {
  // Inactive and blocked members don't prevent deletion, so this number can be lower than
  // `usuarios_vinculados_count`, which includes them.
  const people = membersOf(data, portal).filter(isActiveMember).length;
  const targets = [...portal.alvos.values()].filter(({ ativo }) => ativo).length;
  const executions = [...portal.execucoes.values()].filter(({ record }) =>
    isOpenExecutionStatus(record.status),
  );
  return [
    ...(people > 0 ? [`${people} usuário(s) vinculado(s)`] : []),
    ...(targets > 0 ? [`${targets} alvo(s) ativo(s)`] : []),
    ...(executions.length > 0 ? [`${executions.length} execução(ões) em aberto`] : []),
    ...(isLastActivePortal(data, portal) ? ['Único Portal ativo'] : []),
  ];
}

/** The last active Portal must stay: without one nobody could sign in, not even platform owners. */
const isLastActivePortal = ({ portals }: BackendData, portal: Portal) =>
  portal.ativo && [...portals.values()].every((other) => other === portal || !other.ativo);

/**
 * `own` is the Portal being changed, which may keep its CNPJ. Without it, every Portal is
 * compared.
 */
export function readPortalNames(data: BackendData, body: Body, own?: Portal) {
  // Accepts a CNPJ with or without punctuation: the 18 characters of the formatted one lose two
  // dots, a slash and a hyphen, which leaves 14 digits. The comparison below relies on this form.
  const cnpj = body.text('cnpj').replace(/[./\s-]/g, '');
  if (!/^\d{14}$/.test(cnpj)) throw refusedValue('O CNPJ tem 14 dígitos.', 'cnpj');
  const texts = { nome: body.text('nome'), nome_fantasia: body.optionalText('nome_fantasia') ?? '', cnpj };
  // Deactivated Portals stay in `portals`, so their CNPJ remains taken.
  if ([...data.portals.values()].some((other) => other !== own && other.cnpj === cnpj)) {
    throw conflict('Já existe um Portal com este CNPJ.');
  }
  return texts;
}

export function readPortalSettings(body: Body) {
  // Both limits are included. For a maximum of 25, the values 1 and 25 pass, while 0, 2.5 and 26
  // are refused with the field's name.
  const integerUpTo = (field: string, most: number) => {
    const value = body.number(field);
    if (Number.isInteger(value) && value >= 1 && value <= most) return value;
    throw refusedValue(`Informe um número inteiro de 1 a ${most}.`, field);
  };
  return {
    ativo: body.boolean('ativo'),
    alvo_anexo_tamanho_max_mb: integerUpTo('alvo_anexo_tamanho_max_mb', 25),
    alvo_anexo_quantidade_max: integerUpTo('alvo_anexo_quantidade_max', 500),
  };
}

/** Also creates the administrators' profile, without which nobody could get permissions in the Portal. */
export function createPortal({ data }: Service, texts: ReturnType<typeof readPortalNames>): Portal {
  // The profile's id must also be its key in `perfis`, as links refer to profiles by id and look
  // them up there.
  const profile = { id: randomUUID(), ...ADMINISTRATOR_PROFILE, ativo: true, protegido: true };
  const portal = emptyPortal({ id: randomUUID(), ...texts, perfis: new Map([[profile.id, profile]]) });
  data.portals.set(portal.id, portal);
  return portal;
}

export function changePortal(service: Service, portal: Portal, changes: Partial<Portal>): void {
  // Has to come before the assignment: isLastActivePortal is false for a Portal that is already
  // inactive. Changes without `ativo` skip the check.
  if (changes.ativo === false && isLastActivePortal(service.data, portal)) {
    throw conflict('A plataforma precisa de ao menos um Portal ativo.');
  }
  Object.assign(portal, changes);
  // Runs after the assignment, so that sessions are judged by the new state of the Portal.
  endForbiddenSessions(service);
}

/**
 * Stricter than deactivating through changePortal, which refuses only for the last active Portal:
 * here active members, active targets and open executions count too. The Portal and its contents
 * stay in the data.
 */
export function removePortal(service: Service, portal: Portal): void {
  const reasons = findDeletionBlockers(service.data, portal);
  if (reasons.length > 0) throw conflict(`O Portal não pode ser excluído: ${reasons.join(', ')}.`);
  changePortal(service, portal, { ativo: false });
}

/**
 * Counts the bytes of media in `execucoes` and of attachments not marked `removido`, also in
 * inactive Portals. Executions in `execucoes_excluidas` don't count.
 */
export function storageUsage({ portals }: BackendData): StorageUsage {
  const sizeOf = (files: { arquivo: { bytes: Buffer } }[]) =>
    files.reduce((total, { arquivo }) => total + arquivo.bytes.length, 0);
  const usage = [...portals.values()].map(({ id, execucoes, alvos }) => {
    const media_bytes = sizeOf([...execucoes.values()].flatMap(({ midias }) => midias));
    const attachment_bytes = sizeOf(
      [...alvos.values()].flatMap(({ anexos }) => anexos.filter(({ removido }) => !removido)),
    );
    return { empresa_id: id, total_bytes: media_bytes + attachment_bytes, media_bytes, attachment_bytes };
  });
  // Sums the rows above, so the totals match them: Portals with 300 and 200 bytes give 500.
  const total = (field: 'total_bytes' | 'media_bytes' | 'attachment_bytes') =>
    usage.reduce((sum, portal) => sum + portal[field], 0);
  return {
    totals: {
      total_bytes: total('total_bytes'),
      media_bytes: total('media_bytes'),
      attachment_bytes: total('attachment_bytes'),
    },
    portals: usage,
  };
}
