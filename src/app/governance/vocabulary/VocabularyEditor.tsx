/*
 * Edits the Portal's vocabulary in three tabs that share one form and one save button. The form
 * consists of the vocabulary passed in and the user's unsaved edits, which are kept apart so that
 * saving can apply them to the server's latest version. Saving and clearing both end in `put`,
 * which sends the request, updates the query cache and the copy on the device, and only then
 * discards the edits.
 */
import { Box, Button, Paper, Stack, Tab, Tabs } from '@mui/material';
import { useQueryClient } from '@tanstack/react-query';
import { type ReactNode, useState } from 'react';
import { ApiClient } from '../../../client/apiClient';
import { type PortalVocabulary, portalVocabulary } from '../../../client/records/portal';
import { optionalResponseData } from '../../../client/responses';
import { rejectIfSessionReplaced } from '../../../client/session/requestSession';
import { useUnsavedEdits } from '../../core/saving/edits/useUnsavedEdits';
import { waitForDataBeforeSave } from '../../core/saving/refetchBeforeSave';
import { useBusyAction } from '../../core/saving/useBusyAction';
import { useAuth } from '../../core/session/authContext';
import { storeVocabulary } from '../../core/vocabulary/storedVocabulary';
import { vocabularyQueryKey } from '../../core/vocabulary/vocabulary';
import { fetchVocabulary } from '../../core/vocabulary/vocabularyQuery';
import { ConfirmDialog } from '../../core/widgets/dialogs/ConfirmDialog';
import { useRestoreFocusAfterWork } from '../../core/widgets/focus/restoreFocus';
import { createSubmitHandler } from '../../core/widgets/forms/createSubmitHandler';
import { showSuccessNotice } from '../../core/widgets/notices/notice';
import { TargetDetailSettings } from './TargetDetailSettings';
import { TargetListSettings } from './TargetListSettings';
import { VocabularyWordSettings } from './VocabularyWordSettings';
import {
  buildVocabularyRequestBody,
  DEFAULT_FORM,
  isVocabularyCustomised,
  toVocabularyForm,
  type VocabularyForm,
  wordOrDefault,
} from './vocabularyForm';

type FormTab = 'nomenclaturas' | 'detalhe' | 'lista';

export function VocabularyEditor({ vocabulary }: { vocabulary: PortalVocabulary }) {
  const portalId = useAuth().session?.user.empresa_id ?? '';
  const queryClient = useQueryClient();
  const { values: form, edits, change, send, discardEdits } = useUnsavedEdits(toVocabularyForm(vocabulary));
  const { busy, run } = useBusyAction();
  useRestoreFocusAfterWork(busy);
  const [tab, setTab] = useState<FormTab>('nomenclaturas');
  const [isClearing, setIsClearing] = useState(false);

  /** Saves the vocabulary, and updates all screens with the response. */
  async function put(body: object, changed: Partial<VocabularyForm>, successText: string) {
    // The key is taken before the request, and cache and storage use the same `portalId`, so the
    // response is filed under the Portal for which it was requested.
    const queryKey = vocabularyQueryKey(portalId);
    const request = send(
      () => optionalResponseData(ApiClient.put('/nomenclaturas', body), portalVocabulary),
      changed,
    );
    // If the response contains no vocabulary, it is fetched, as the cache needs the complete
    // stored version.
    const words = await rejectIfSessionReplaced(request.then((stored) => stored ?? fetchVocabulary())).catch(
      (failure) => {
        // the change may have been saved although the response was lost
        queryClient.invalidateQueries({ queryKey });
        // Throwing again skips the steps below, so the edits remain and the user can try once
        // more.
        throw failure;
      },
    );
    // cancels requests in flight, whose responses would be outdated
    await queryClient.cancelQueries({ queryKey });
    // The edits are discarded only after the cache has the new words. Without them the form shows
    // the vocabulary passed in, which would otherwise still be the old one.
    queryClient.setQueryData(queryKey, words);
    storeVocabulary(portalId, words);
    discardEdits();
    showSuccessNotice(successText);
  }

  async function save() {
    // the request replaces the whole vocabulary, so it must contain what others have changed since this page was opened
    const latest = await waitForDataBeforeSave(fetchVocabulary());
    // The edits come last and win. If someone else has renamed `alvoPlural` while this user
    // changed `rotina`, the body has both changes; if both changed `rotina`, this user's word is
    // saved.
    const body = buildVocabularyRequestBody({ ...toVocabularyForm(latest), ...edits });
    await put(body, edits, 'Personalização salva com sucesso.');
  }

  // All tabs get the same form, which lives in this component, so switching tabs loses no edits.
  const part = { form, change };
  // The labels are built from the form and change while the user types a new name. Only the
  // content of the selected tab is rendered.
  const tabs: Record<FormTab, [label: string, content: ReactNode]> = {
    nomenclaturas: ['Nomenclaturas', <VocabularyWordSettings key="words" {...part} />],
    detalhe: [
      `Detalhe — ${wordOrDefault(form, 'alvoSingular')}`,
      <TargetDetailSettings key="detail" {...part} />,
    ],
    lista: [`Lista de ${wordOrDefault(form, 'alvoPlural')}`, <TargetListSettings key="list" {...part} />],
  };

  // Pressing Enter in a field submits the form too, so `busy` is checked here as well as on the
  // button.
  return (
    <Paper
      component="form"
      variant="outlined"
      noValidate
      onSubmit={createSubmitHandler(() => !busy && run(save))}
    >
      <Tabs
        value={tab}
        onChange={(_event, chosen: FormTab) => setTab(chosen)}
        variant="scrollable"
        allowScrollButtonsMobile
        aria-label="Seções de personalização"
        sx={{ borderBottom: 1, borderColor: 'divider' }}
      >
        {Object.entries(tabs).map(([key, [label]]) => (
          <Tab
            key={key}
            value={key}
            id={`aba-${key}`}
            aria-controls={key === tab ? 'secao-personalizacao' : undefined}
            label={label}
          />
        ))}
      </Tabs>
      <Stack
        role="tabpanel"
        id="secao-personalizacao"
        aria-labelledby={`aba-${tab}`}
        spacing={3}
        sx={{ p: { xs: 2, sm: 3 } }}
      >
        {tabs[tab][1]}
      </Stack>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', justifyContent: 'flex-end', gap: 1, p: 2 }}>
        {tab === 'nomenclaturas' && (
          <Button
            color="error"
            disabled={busy || !isVocabularyCustomised(form)}
            onClick={() => setIsClearing(true)}
          >
            Limpar customizações
          </Button>
        )}
        <Button type="submit" variant="contained" loading={busy}>
          Salvar
        </Button>
      </Box>
      <ConfirmDialog
        open={isClearing}
        title="Limpar customizações?"
        message="Todos os nomes deste Portal, os campos do detalhe e as colunas da lista voltarão ao padrão."
        confirmText="Limpar"
        onCancel={() => setIsClearing(false)}
        onConfirm={async (close) => {
          // An empty body resets the whole vocabulary, so unlike `save` this needs no latest
          // version to merge with. The dialog is closed only after success, because a failure
          // skips the next line.
          await put({}, DEFAULT_FORM, 'Personalizações limpas. Os padrões serão usados.');
          close();
        }}
      />
    </Paper>
  );
}
