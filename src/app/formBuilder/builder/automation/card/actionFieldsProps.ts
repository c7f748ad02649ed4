/*
 * Props shared by components that edit an action: the parent owns the draft, and onChange expects
 * a complete new draft, not a partial change.
 */
import type { PortalWords } from '../../../../core/vocabulary/portalWords';
import type { FieldErrors } from '../../../../core/widgets/forms/focusFormField';
import type { AutomationActionDraft, AutomationReferences } from '../rules/actionDraft';

export interface ActionFieldsProps {
  action: AutomationActionDraft;
  references: AutomationReferences;
  words: PortalWords;
  errors: FieldErrors;
  onChange: (action: AutomationActionDraft) => void;
}
