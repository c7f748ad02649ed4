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
import { useMergedEdits } from '../../../core/saving/edits/useMergedEdits';
import { useBusyAction } from '../../../core/saving/useBusyAction';
import { showSuccessNotice } from '../../../core/widgets/notices/notice';
import { PolicyForm } from '../shared/PolicyForm';
import { useLimitSwitch } from '../shared/useLimitSwitch';
import { type PolicyPlace, usePolicyChanges } from '../shared/usePolicy';
import { ImpactDialog } from './impact/ImpactDialog';
import { platformPolicyErrors } from './platformPolicy';
import { PLATFORM_PANELS } from './platformSettings';
import { type PlatformPolicyEditing, SettingSection } from './SettingSection';

interface PlatformPolicyEditorProps {
  place: PolicyPlace<PlatformPolicy>;
  saved: PlatformPolicy;
}

/** What the server has judged. Exactly that is then agreed to, whatever has changed on the screen since. */
interface JudgedChange {
  version: number;
  edits: Partial<PlatformValues>;
  impact: PolicyImpact;
}

const SAVED = 'Políticas globais salvas com sucesso';

export function PlatformPolicyEditor({ place, saved }: PlatformPolicyEditorProps) {
  const { version: _, ...savedValues } = saved;
  const form = useMergedEdits<PlatformValues>(savedValues);
  const { values: policy, edits, dirty, invalidFields, change, areSent, trackSave, discardEdits } = form;
  const errors = platformPolicyErrors(policy);
  const limit = useLimitSwitch();
  const { busy, run } = useBusyAction();
  const [judged, setJudged] = useState<JudgedChange | null>(null);
  const changes = usePolicyChanges(place, {
    title: 'As políticas foram alteradas',
    reloadText: 'Atualizar e revisar novamente',
    reloadedText: 'Dados recarregados. Suas alterações foram mantidas para nova prévia.',
  });

  async function preview() {
    const judgement = await changes.send(
      saved,
      async ({ version }) => {
        const request = ApiClient.post(`${place.endpoint}/preview-impacto`, { version, ...edits });
        return { version, edits, impact: await responseData(request, policyImpact) };
      },
      'A política global foi alterada concorrentemente por outro usuário.',
    );
    if (judgement) setJudged(judgement);
  }

  async function apply(accepted: JudgedChange) {
    const { version, edits: agreed, impact } = accepted;
    const agreement = impact.can_apply_directly
      ? {}
      : { auto_remediate: true, preview_token: impact.preview_token };
    const body = { version, ...agreed, ...agreement };
    const response = await changes.send(
      saved,
      async (present) => {
        // made by the first try, whose response got lost
        const isDone = !isFormDirty(present, { ...present, ...agreed });
        if (isDone) return { ...present, remediated_portals_count: 0 };
        return form.send(() => changes.put(body, changedPlatformPolicy), agreed);
      },
      'O estado das políticas foi alterado concorrentemente desde a prévia de impacto. Por segurança, uma nova prévia é obrigatória.',
    );
    // whoever hasn't waited may look at the next one by now
    setJudged((shown) => (shown === accepted ? null : shown));
    if (!response) return;
    const { remediated_portals_count: adjusted, ...applied } = response;
    await changes.takeOver(applied);
    discardEdits();
    const portals = `${adjusted} Portal(is) saneado(s) automaticamente`;
    showSuccessNotice(adjusted > 0 ? `${SAVED} (${portals}).` : `${SAVED}.`);
  }

  // only the response got lost: the policy is read again after a failure, and has all of it
  const isMade = judged !== null && !dirty;
  useEffect(() => {
    if (!isMade) return;
    setJudged(null);
    showSuccessNotice(`${SAVED}.`);
  }, [isMade]);

  const editing: PlatformPolicyEditing = {
    policy,
    errors,
    change,
    switchLimit(rule) {
      const name = `${rule}_default` as const;
      change({ [name]: limit(rule, policy[name], saved[name]) });
    },
  };

  return (
    <>
      <Stack direction="row" spacing={1} role="status" sx={{ mb: 1 }}>
        <Chip size="small" variant="outlined" label={`Versão ${saved.version}`} />
        {dirty && <Chip size="small" color="warning" label="Alterações não salvas" />}
      </Stack>
      <PolicyForm
        label="Abas de políticas globais de segurança"
        titles={{ sessions: 'Limites de sessões' }}
        panelOf={(group) => {
          const { intro, sections, closing } = PLATFORM_PANELS[group];
          return (
            <>
              {intro}
              {sections.map((section) => (
                <SettingSection key={section.title} editing={editing} section={section} />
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
      {judged && (
        <ImpactDialog
          impact={judged.impact}
          onClose={() => setJudged(null)}
          onApply={() => trackSave(() => apply(judged))}
        />
      )}
      {changes.conflictDialog}
    </>
  );
}
