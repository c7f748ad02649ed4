import type { PortalWords } from '../../../../core/vocabulary/portalWords';
import type { FieldErrors } from '../../../../core/widgets/forms/focusFormField';
import type { ActionDraft, AutomationReferences } from '../rules/actionDraft';

export interface ActionFieldsProps {
  action: ActionDraft;
  references: AutomationReferences;
  words: PortalWords;
  errors: FieldErrors;
  onChange: (action: ActionDraft) => void;
}
