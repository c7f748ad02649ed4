/** Forms and users to choose from when an execution is created: only those that fit together. */
import { ROUTINE_TEXT_COLLATOR } from '../../../../src/text/collation';
import type { BackendData, Portal } from '../../data/backendData';
import type { Form } from '../../data/forms';
import type { Account } from '../../data/people';
import { personRecord } from '../../targets/record';
import { mayExecute } from './assignment';

const byName = (a: { nome: string }, b: { nome: string }) => ROUTINE_TEXT_COLLATOR.compare(a.nome, b.nome);

export const activeForms = ({ formularios }: Portal): Form[] =>
  [...formularios.values()].filter(({ ativo }) => ativo);

export const formChoices = (forms: Form[]) =>
  forms
    .map(({ id, nome, geolocalizacao_modo }) => ({ formulario_id: id, nome, geolocalizacao_modo }))
    .sort(byName);

export function executorRecord(portal: Portal, account: Account) {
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
export const executorsFor = (data: BackendData, portal: Portal, forms: (Form | undefined)[]) =>
  [...data.accounts.values()]
    .filter((account) => forms.some((form) => form?.ativo && mayExecute(portal, form, account)))
    .map((account) => executorRecord(portal, account))
    .sort(byName);
