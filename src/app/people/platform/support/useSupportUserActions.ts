/*
 * Keeps the state behind the support user dialogs and sends their changes. Creating goes through
 * records.save, linking through trackChange and unlinking through runAction. Since dialogs can be
 * closed and reopened while a request is under way, the steps after each await check by object
 * identity that they still concern the same entries or dialog.
 */
import { useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { type SupportUser, supportUser } from '../../../../client/records/people/platform';
import { responseData } from '../../../../client/responses';
import { list } from '../../../../text/data/schema';
import { useRecordActions } from '../../../core/saving/useRecordActions';
import { createSuccessMessageFormatter } from '../../../core/widgets/notices/actionName';
import { showSuccessNotice } from '../../../core/widgets/notices/notice';

/**
 * Finds a created user by name and e-mail, brought to the form in which the list is expected to
 * hold them: ' ABC ' matches a stored 'ABC'. Gives undefined if there is none.
 */
async function findCreatedSupportUser({ nome, email }: SupportDraft): Promise<SupportUser | undefined> {
  const users = await responseData(ApiClient.get('/plataforma/suportes'), list(supportUser));
  return users.find((user) => user.nome === nome.trim() && user.email === email.trim().toLowerCase());
}

const NO_DRAFT = { nome: '', email: '', senha: '' };

export type SupportDraft = typeof NO_DRAFT;

export function useSupportUserActions() {
  const records = useRecordActions<SupportUser, SupportDraft>({
    endpoint: '/plataforma/suportes',
    record: supportUser,
    findMade: findCreatedSupportUser,
    changes: 'portal',
  });
  /** The user for whom the dialog to link a Portal is open. */
  const [linking, setLinking] = useState<SupportUser | null>(null);
  /** Unsaved entries of the closed form, restored when it is opened again. */
  const [draft, setDraft] = useState(NO_DRAFT);

  return {
    isActionRunning: records.isActionRunning,
    isCreating: records.edited !== null,
    openUserDialog: records.create,
    draft,
    // Replaces the draft with what was written, which also tells a pending create that newer
    // entries exist.
    closeAndKeepDraft(written: SupportDraft) {
      setDraft(written);
      records.close();
    },
    async create(values: SupportDraft) {
      const named = createSuccessMessageFormatter();
      // Stored before the request so that the check after it has an object to compare with. If the
      // save fails, the entries are still in the draft.
      setDraft(values);
      await records.save(values);
      // keeps what was typed for another support user during the request
      setDraft((written) => (written === values ? NO_DRAFT : written));
      showSuccessNotice(named('Usuário de Suporte criado.'));
    },

    linking,
    // The copy gives each opening its own identity, even for the same user. Without it, link could
    // close a dialog that was reopened during its request.
    openPortalDialog: (user: SupportUser) => setLinking({ ...user }),
    closePortalDialog: () => setLinking(null),
    async link({ id }: SupportUser, empresa_id: string) {
      const named = createSuccessMessageFormatter();
      await records.trackChange(ApiClient.post(apiPath`/plataforma/suportes/${id}/portais`, { empresa_id }));
      // Here linking is the value from the render in which the save was started, while open is the
      // current one. Only the dialog that started this request is closed.
      setLinking((open) => (open === linking ? null : open));
      showSuccessNotice(named('Portal vinculado ao usuário de Suporte.'));
    },
    unlink: (user: SupportUser, { empresa_id, nome }: SupportUser['portais'][number]) =>
      records.runAction([user], {
        send: () => ApiClient.delete(apiPath`/plataforma/suportes/${user.id}/portais/${empresa_id}`),
        doneText: () => `${user.nome} não tem mais acesso ao Portal ${nome}.`,
      }),
  };
}
