/*
 * Records what happens to a target and finds out which fields a change has altered. Events are
 * appended to the target's own list, oldest first, and reversed when they are read for a caller.
 * For a change, `describeTargetFields` turns the target into texts, once before and once after,
 * and `findFieldChanges` compares both lists position by position. The first list must be taken
 * before the target is altered.
 */
import { randomUUID } from 'node:crypto';
import type {
  ResponsibleRole,
  TargetEvent,
  TargetEventType,
  TargetFieldChange,
} from '../../../src/client/records/target';
import type { Caller } from '../access';
import type { BackendData, Portal } from '../data/backendData';
import { currentResponsibleLinks, type RecordedEvent, type Target } from '../data/targets';
import { createReferenceChecker } from '../executions/references';
import type { EventAuthor } from '../executions/timeline';
import type { Service } from '../service';
import { FIELD_LABELS, TARGET_FIELDS } from './fields';
import { classificationsOf, personRecord } from './record';

/**
 * Returns the stored event itself, not a copy, so a caller can extend it later, as `addToHistory`
 * does for attachments.
 */
export function addTargetEvent(
  { clock }: Pick<Service, 'clock'>,
  target: Target,
  { account }: Pick<EventAuthor, 'account'>,
  tipo: TargetEventType,
  details: Partial<TargetEvent>,
): RecordedEvent {
  // `details` is spread last and can replace the values above it. An account with a global role is
  // named as `ator`, yet its type is SISTEMA, as it is without an account.
  const event: RecordedEvent = {
    id: randomUUID(),
    tipo,
    ocorrido_em: clock.timestamp(),
    ...(account && { ator: { nome: account.nome } }),
    ator_tipo: !account || account.papeis_globais.length > 0 ? 'SISTEMA' : 'USUARIO',
    ...details,
  };
  target.eventos.push(event);
  return event;
}

/** Returns the target's events, the newest first. */
export function targetHistoryFor(data: BackendData, caller: Caller, { eventos }: Target): RecordedEvent[] {
  const { refer, referActions } = createReferenceChecker(data, caller);
  // `toReversed` and the spread make copies, so the stored events keep their order and their
  // references.
  return eventos.toReversed().map((event) => ({
    ...event,
    acoes: referActions(event.acoes),
    efetuado_por_execucao: refer(event.efetuado_por_execucao),
  }));
}

/**
 * The order of these entries is also the order of the roles in the described fields.
 */
const ROLE_LABELS: Record<ResponsibleRole, string> = {
  PRINCIPAL: 'Responsável principal',
  CORRESPONSAVEL: 'Responsáveis',
  APOIO: 'Responsável de apoio',
};

type FieldText = Omit<TargetFieldChange, 'valor_anterior' | 'valor_novo'> & { text: string | null };

/**
 * Returns a readable text for each field. Comparing the lists before and after a change gives its entry in the history.
 */
export function describeTargetFields(data: BackendData, portal: Portal, target: Target): FieldText[] {
  const roles = Object.entries(ROLE_LABELS) as [ResponsibleRole, string][];
  const names = (role: ResponsibleRole) =>
    currentResponsibleLinks(target).flatMap(({ usuario_id, papel }) => {
      const account = papel === role && data.accounts.get(usuario_id);
      return account ? [personRecord(portal, account).identificacao_label] : [];
    });
  // Sorted, so that the same names in another order are no change. An empty list becomes null,
  // like a field without a value.
  const listed = (texts: string[]) => texts.sort().join('; ') || null;
  // Every target gives the same fields in the same order, which `findFieldChanges` relies on.
  return [
    ...TARGET_FIELDS.map((campo) => ({
      campo,
      label: FIELD_LABELS[campo],
      text: target[campo]?.toString() ?? null,
    })),
    ...roles.map(([role, label]) => ({ campo: `responsaveis.${role}`, label, text: listed(names(role)) })),
    {
      campo: 'classificacao_ids',
      label: 'Classificações',
      text: listed(classificationsOf(portal, target).map(({ nome }) => nome)),
    },
    { campo: 'ativo', label: 'Status', text: target.ativo ? 'Ativo' : 'Inativo' },
  ];
}

export function findFieldChanges(before: FieldText[], after: FieldText[]): TargetFieldChange[] {
  return after.flatMap(({ campo, label, text }, index) => {
    // With an empty list before, each field that has a text counts as changed from null. A field
    // that is null both times is left out.
    const former = before[index]?.text ?? null;
    return former === text ? [] : [{ campo, label, valor_anterior: former, valor_novo: text }];
  });
}
