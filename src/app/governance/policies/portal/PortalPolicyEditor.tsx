/*
 * Lets an administrator edit, save and reset a Portal's own security policy. The form keeps
 * unsaved edits on top of the saved overrides, and the rows read the merged values and report
 * changes through one editing object. Saving sends the whole set of overrides with the version
 * they were based on, so that a concurrent change can be noticed and offered for reloading. The
 * reset uses the same save function, with inherited values in place of the edits.
 */
import { Button, Tooltip } from '@mui/material';
import { useState } from 'react';
import type { OwnPolicy, PortalPolicyState } from '../../../../client/records/securityPolicy';
import { useUnsavedEdits } from '../../../core/saving/edits/useUnsavedEdits';
import { useBusyAction } from '../../../core/saving/useBusyAction';
import { ConfirmDialog } from '../../../core/widgets/dialogs/ConfirmDialog';
import { showSuccessNotice } from '../../../core/widgets/notices/notice';
import { PolicyForm } from '../shared/PolicyForm';
import { type PolicySource, useSavePolicy } from '../shared/usePolicy';
import { useToggleOptionalLimit } from '../shared/useToggleOptionalLimit';
import { PolicyRuleList } from './PolicyRuleList';
import type { PortalPolicyEditing } from './PolicyRuleSetting';
import { INHERITED_POLICY, validatePortalPolicy } from './portalPolicy';

interface PortalPolicyEditorProps {
  source: PolicySource<PortalPolicyState>;
  state: PortalPolicyState;
}

export function PortalPolicyEditor({ source, state }: PortalPolicyEditorProps) {
  const saved = state.portal.overrides;
  const form = useUnsavedEdits(saved);
  const { values: own, edits, dirty, invalidFields, change, areSent, trackSave, send, discardEdits } = form;
  // Checked on each render against the merged values, so messages follow the typing and also cover
  // values that were saved earlier.
  const errors = validatePortalPolicy(state, own);
  const limit = useToggleOptionalLimit();
  const { busy, run } = useBusyAction();
  const [isRestoring, setIsRestoring] = useState(false);
  const changes = useSavePolicy(source, {
    title: 'Conflito de alterações concorrentes',
    message:
      'As políticas de segurança deste Portal foram modificadas recentemente por outro administrador. Para evitar sobrescrever as novas configurações, recarregue os dados atualizados.',
    reloadText: 'Recarregar políticas atualizadas',
    reloadedText: 'Políticas recarregadas. Confira os valores antes de salvar.',
    // the edits may overwrite what the other administrator has set
    onReloaded: discardEdits,
  });

  // Takes the changed values as an argument because both the form and the reset dialog call it.
  // Version and overrides come from the state handed to the callback, not from the one in scope,
  // and the changes are spread last so that they win: overrides with login_max_attempts 5 and
  // refresh_days null, changed by refresh_days 10, are sent as 5 and 10.
  async function save(changed: Partial<OwnPolicy>) {
    const response = await changes.send(state, ({ portal: { version, overrides } }) =>
      send(() => changes.put({ version, ...overrides, ...changed }, source.policy), changed),
    );
    // Without a response the edits stay in the form and no success is announced.
    if (!response) return;
    // Comes before the edits are dropped, since the form then falls back on the saved values,
    // which should already be the new ones.
    await changes.takeOver(response);
    discardEdits();
    showSuccessNotice('Políticas de segurança do Portal salvas com sucesso.');
  }

  const editing: PortalPolicyEditing = {
    state,
    own,
    errors,
    change,
    // The result goes through the same change function as typed values, so a flipped limit is only
    // an edit until somebody saves.
    switchLimit: (rule) => change({ [rule]: limit(rule, own[rule], saved[rule]) }),
  };
  // Looks at the merged values, so an unsaved edit is enough to enable the reset button.
  const hasOwnValues = Object.values(own).some((value) => value !== null);

  return (
    <>
      <PolicyForm
        label="Políticas de segurança do Portal"
        renderPanel={(group) => <PolicyRuleList editing={editing} group={group} />}
        errors={errors}
        dirty={dirty}
        unread={invalidFields}
        busy={busy}
        isSending={areSent}
        discardText="Cancelar"
        onDiscard={discardEdits}
        onSave={() => run(() => trackSave(() => save(edits)))}
      />
      <Tooltip
        title={
          hasOwnValues
            ? 'Redefine todas as políticas deste Portal para herdar as configurações da Plataforma'
            : 'Todas as políticas deste Portal já estão utilizando os padrões da Plataforma'
        }
      >
        <span>
          <Button disabled={!hasOwnValues || busy} onClick={() => setIsRestoring(true)} sx={{ mt: 1 }}>
            Restaurar todos os padrões
          </Button>
        </span>
      </Tooltip>
      <ConfirmDialog
        open={isRestoring}
        title="Restaurar todos os padrões da Plataforma?"
        message={`Todas as ${Object.keys(own).length} configurações de segurança personalizadas deste Portal serão redefinidas para os valores padrão da Plataforma. Essa ação entrará em vigor imediatamente para novas sessões e acessos.`}
        confirmText="Confirmar restauração"
        confirmColor="warning"
        onCancel={() => setIsRestoring(false)}
        onConfirm={async (close) => {
          // Saves at once, without the form's save button, and a successful reset drops unsaved
          // edits too. The dialog closes after the save has returned, even if it returned without
          // a response.
          await save(INHERITED_POLICY);
          close();
        }}
      />
      {changes.conflictDialog}
    </>
  );
}
