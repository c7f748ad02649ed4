/** Rules for who gets an execution that an automatic action creates. */
import type { ReferenceOptions } from '../../form/authoring/automationOptions';
import type { DesignationRule } from '../../form/authoring/automationRecords';
import { phrase } from '../../text/words/agreement';
import type { PortalWords } from '../core/vocabulary/portalWords';

export const assigneeRuleLabels = ({ Target }: PortalWords): Record<DesignationRule, string> => ({
  MESMO_DESIGNADO_ORIGEM: 'Mesmo Designado da origem',
  RESPONSAVEL_PRINCIPAL_ALVO: `Responsável principal ${phrase('da', Target)}`,
  USUARIO_ESPECIFICO: 'Usuário específico',
  PRIMEIRO_SUPERIOR_DISPONIVEL: 'Primeiro superior hierárquico disponível',
});

/** Texts shown after the label "Designado:". A specific user is shown by name instead. */
export const assigneeRuleSummaries = ({
  Target,
}: PortalWords): Record<
  Exclude<DesignationRule, 'USUARIO_ESPECIFICO'>,
  Record<'brief' | 'full', string>
> => ({
  MESMO_DESIGNADO_ORIGEM: { brief: 'mesmo da origem', full: 'mesmo da origem' },
  RESPONSAVEL_PRINCIPAL_ALVO: {
    brief: `responsável ${phrase('da', Target)}`,
    full: `responsável principal ${phrase('da', Target)}`,
  },
  PRIMEIRO_SUPERIOR_DISPONIVEL: {
    brief: 'primeiro superior disponível',
    full: 'primeiro superior hierárquico disponível',
  },
});

type Users = ReferenceOptions['usuarios'];

/** Returns the users who may execute the form, or all users while no form is selected. */
export function filterUsersAllowedForForm(users: Users, formId: string | undefined): Users {
  return formId ? users.filter(({ formulario_ids }) => formulario_ids.includes(formId)) : users;
}
