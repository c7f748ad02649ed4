/** Forms and users to choose from when an execution is created: only those that fit together. */
import { ROUTINE_TEXT_COLLATOR } from '../../../../src/text/collation';
import type { BackendData, Portal } from '../../data/backendData';
import type { Form } from '../../data/forms';
import type { Account } from '../../data/people';
import { personRecord } from '../../targets/record';
import { canExecuteForm } from './assignment';

/**
 * Uses the collator of the client's source rather than comparing character codes, which would put
 * accented letters after z.
 */
const compareByName = (a: { nome: string }, b: { nome: string }) =>
  ROUTINE_TEXT_COLLATOR.compare(a.nome, b.nome);

/**
 * Keeps the order of the map; sorting is left to toFormChoices.
 */
export const listActiveForms = ({ formularios }: Portal): Form[] =>
  [...formularios.values()].filter(({ ativo }) => ativo);

/**
 * Doesn't check whether forms are active, so pass it a list that is already filtered. Sorting
 * affects the new array from map, not the caller's.
 */
export const toFormChoices = (forms: Form[]) =>
  forms
    .map(({ id, nome, geolocalizacao_modo }) => ({ formulario_id: id, nome, geolocalizacao_modo }))
    .sort(compareByName);

/**
 * Picks single members, so that nothing else from the account or the person's record gets into the
 * response. The identification code depends on the portal.
 */
export function toExecutorRecord(portal: Portal, account: Account) {
  const { nome, codigo_identificacao, identificacao_label } = personRecord(portal, account);
  return {
    id: account.id,
    nome,
    email: account.email,
    codigo_identificacao,
    identificacao_label,
  };
}

/** Users who can execute at least one of these forms. */
export const listExecutorsForForms = (data: BackendData, portal: Portal, forms: (Form | undefined)[]) =>
  [...data.accounts.values()]
    .filter((account) => forms.some((form) => form?.ativo && canExecuteForm(portal, form, account)))
    .map((account) => toExecutorRecord(portal, account))
    .sort(compareByName);
