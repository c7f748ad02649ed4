/*
 * Edits the global security policy in two steps: saving the form asks the server for the impact of
 * the edits, and confirming in the dialog stores them. The previewed change is kept as a snapshot,
 * apart from the live form, and carries version, edits and impact from the first step to the
 * second. Both steps go through the same conflict handling. After a successful save the new policy
 * is taken over and the edits are discarded.
 */
import { Chip, Stack } from '@mui/material';
import { useEffect, useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import {
  changedPlatformPolicy,
  type PlatformPolicy,
  type PlatformValues,
  type PolicyImpact,
  policyImpact,
} from '../../../../client/records/securityPolicy';
import { responseData } from '../../../../client/responses';
import { isFormDirty } from '../../../core/saving/edits/edits';
import { useUnsavedEdits } from '../../../core/saving/edits/useUnsavedEdits';
import { useBusyAction } from '../../../core/saving/useBusyAction';
import { showSuccessNotice } from '../../../core/widgets/notices/notice';
import { PolicyForm } from '../shared/PolicyForm';
import { type PolicySource, useSavePolicy } from '../shared/usePolicy';
import { useToggleOptionalLimit } from '../shared/useToggleOptionalLimit';
import { PolicyImpactDialog } from './impact/PolicyImpactDialog';
import { type PlatformPolicyEditing, PolicySettingSection } from './PolicySettingSection';
import { validatePlatformPolicy } from './platformPolicy';
import { PLATFORM_PANELS } from './platformSettings';

interface PlatformPolicyEditorProps {
  source: PolicySource<PlatformPolicy>;
  saved: PlatformPolicy;
}

/**
 * Changes whose impact the server has calculated. Confirming saves exactly these, even if the form has changed since.
 */
interface PreviewedChange {
  /**
   * The version the preview was requested with. applyChange sends this one, not the latest, so the
   * request names the state the user agreed to.
   */
  version: number;
  edits: Partial<PlatformValues>;
  impact: PolicyImpact;
}

const SAVED = 'Políticas globais salvas com sucesso';

export function PlatformPolicyEditor({ source, saved }: PlatformPolicyEditorProps) {
  // The version is taken out so that the form handles only settings, not the counter used to
  // detect concurrent changes.
  const { version: _, ...savedValues } = saved;
  const form = useUnsavedEdits<PlatformValues>(savedValues);
  const { values: policy, edits, dirty, invalidFields, change, areSent, trackSave, discardEdits } = form;
  const errors = validatePlatformPolicy(policy);
  const limit = useToggleOptionalLimit();
  const { busy, run } = useBusyAction();
  const [previewed, setPreviewed] = useState<PreviewedChange | null>(null);
  const changes = useSavePolicy(source, {
    title: 'As políticas foram alteradas',
    reloadText: 'Atualizar e revisar novamente',
    reloadedText: 'Dados recarregados. Suas alterações foram mantidas para nova prévia.',
  });

  // Sends only the edited values, with the version that changes.send supplies. The edits are
  // returned with the impact so that the dialog confirms what was calculated. Without a result, no
  // dialog opens.
  async function preview() {
    const preview = await changes.send(
      saved,
      async ({ version }) => {
        const request = ApiClient.post(`${source.endpoint}/preview-impacto`, { version, ...edits });
        return { version, edits, impact: await responseData(request, policyImpact) };
      },
      'A política global foi alterada concorrentemente por outro usuário.',
    );
    if (preview) setPreviewed(preview);
  }

  async function applyChange(accepted: PreviewedChange) {
    const { version, edits: agreed, impact } = accepted;
    // When the impact does not allow direct saving, the body adds consent to automatic adjustment
    // and the token that ties it to this preview. Otherwise neither field is sent.
    const agreement = impact.can_apply_directly
      ? {}
      : { auto_remediate: true, preview_token: impact.preview_token };
    const body = { version, ...agreed, ...agreement };
    const response = await changes.send(
      saved,
      async (present) => {
        // already saved by an earlier attempt whose response was lost
        const isDone = !isFormDirty(present, { ...present, ...agreed });
        // Returns the present policy as if just saved, without a second PUT. The count of 0 leads
        // to the plain success message, as the number from the lost response is unknown.
        if (isDone) return { ...present, remediated_portals_count: 0 };
        return form.send(() => changes.put(body, changedPlatformPolicy), agreed);
      },
      'O estado das políticas foi alterado concorrentemente desde a prévia de impacto. Por segurança, uma nova prévia é obrigatória.',
    );
    // the user may have opened another preview meanwhile
    setPreviewed((shown) => (shown === accepted ? null : shown));
    // No response means nothing was confirmed as saved, so the edits stay in the form.
    if (!response) return;
    const { remediated_portals_count: adjusted, ...applied } = response;
    // The saved policy is taken over before the edits are dropped, so that the form does not fall
    // back to the earlier values in between. The count was split off above because it is not part
    // of the policy.
    await changes.takeOver(applied);
    discardEdits();
    const portals = `${adjusted} Portal(is) saneado(s) automaticamente`;
    showSuccessNotice(adjusted > 0 ? `${SAVED} (${portals}).` : `${SAVED}.`);
  }

  // the reloaded policy already contains all edits: they were saved, and only the response was lost
  const isAlreadySaved = previewed !== null && !dirty;
  // Closing the preview makes the condition false again, so the notice appears once. applyChange
  // closes its own preview before it discards the edits; in the reverse order, this effect could
  // announce the same save a second time.
  useEffect(() => {
    if (!isAlreadySaved) return;
    setPreviewed(null);
    showSuccessNotice(`${SAVED}.`);
  }, [isAlreadySaved]);

  const editing: PlatformPolicyEditing = {
    policy,
    errors,
    change,
    // Passes both the current and the saved default of the rule to the toggle, and stores its
    // result as an ordinary edit.
    switchLimit(rule) {
      const name = `${rule}_default` as const;
      change({ [name]: limit(rule, policy[name], saved[name]) });
    },
  };

  // The form's save button only runs the preview. The actual save starts from the dialog, and
  // trackSave wraps it there.
  return (
    <>
      <Stack direction="row" spacing={1} role="status" sx={{ mb: 1 }}>
        <Chip size="small" variant="outlined" label={`Versão ${saved.version}`} />
        {dirty && <Chip size="small" color="warning" label="Alterações não salvas" />}
      </Stack>
      <PolicyForm
        label="Abas de políticas globais de segurança"
        titles={{ sessions: 'Limites de sessões' }}
        renderPanel={(group) => {
          const { intro, sections, closing } = PLATFORM_PANELS[group];
          return (
            <>
              {intro}
              {sections.map((section) => (
                <PolicySettingSection key={section.title} editing={editing} section={section} />
              ))}
              {closing}
            </>
          );
        }}
        errors={errors}
        dirty={dirty}
        unread={invalidFields}
        busy={busy}
        isSending={areSent}
        discardText="Descartar"
        staysInView
        onDiscard={discardEdits}
        onSave={() => run(preview)}
      />
      {previewed && (
        <PolicyImpactDialog
          impact={previewed.impact}
          onClose={() => setPreviewed(null)}
          onApply={() => trackSave(() => applyChange(previewed))}
        />
      )}
      {changes.conflictDialog}
    </>
  );
}
