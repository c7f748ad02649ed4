/*
 * Holds the state and the requests for managing support users: creating one, linking a Portal and
 * removing a link. Dialogs close and notices appear only after the awaited request has succeeded,
 * so a failure leaves the form open.
 */
import { useState } from 'react';
import { dataOf } from '../../../../client/answers';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { type SupportUser, supportUser } from '../../../../client/records/people/platform';
import { list } from '../../../../text/data/door';
import { makeOnce } from '../../../core/grid/records/makeOnce';
import { useRecordChanges } from '../../../core/grid/records/useRecordChanges';
import { showSuccessNotice } from '../../../core/widgets/notices/notice';

const postUser = (values: SupportDraft) => ApiClient.post('/plataforma/suportes', values);

/**
 * Looks in the server's list for a user that equals the entries. Both are trimmed and the e-mail
 * is also lowercased before comparing, so this relies on the server storing them in that form. The
 * password can't be compared.
 */
async function findSameUser({ nome, email }: SupportDraft): Promise<SupportUser | undefined> {
  const users = await dataOf(ApiClient.get('/plataforma/suportes'), list(supportUser));
  return users.find((user) => user.nome === nome.trim() && user.email === email.trim().toLowerCase());
}

const NO_DRAFT = { nome: '', email: '', senha: '' };

export type SupportDraft = typeof NO_DRAFT;

export function useSupportChanges() {
  const records = useRecordChanges({
    endpoint: '/plataforma/suportes',
    record: supportUser,
    changes: 'portal',
  });
  // The initializer function runs once, so all renders share one makeOnce instance and whatever it
  // remembers between calls.
  const [create] = useState(() => makeOnce<SupportDraft, unknown>(postUser, findSameUser));
  /** To whom a Portal is about to be opened. */
  const [linking, setLinking] = useState<SupportUser | null>(null);
  /** Whoever closes the form to look something up finds what they had written. */
  const [draft, setDraft] = useState(NO_DRAFT);

  return {
    isActing: records.isActing,
    isCreating: records.edited !== null,
    beginCreating: records.create,
    draft,
    // Stores the entries before closing, for the next opening.
    leaveDraft(written: SupportDraft) {
      setDraft(written);
      records.close();
    },
    async create(values: SupportDraft) {
      // This calls the create from useState, not this method, as a method's name isn't in scope
      // inside its own body.
      await records.change(create(values, records.edited ?? undefined));
      setDraft(NO_DRAFT);
      records.close();
      showSuccessNotice('Usuário de Suporte criado.');
    },

    linking,
    beginLinking: setLinking,
    stopLinking: () => setLinking(null),
    // The body's empresa_id is the id of the Portal.
    async link({ id }: SupportUser, empresa_id: string) {
      await records.change(ApiClient.post(apiPath`/plataforma/suportes/${id}/portais`, { empresa_id }));
      setLinking(null);
      showSuccessNotice('Portal vinculado ao usuário de Suporte.');
    },
    // The notice is built from the user and link passed in, so it needs no fresh data.
    unlink: (user: SupportUser, { empresa_id, nome }: SupportUser['portais'][number]) =>
      records.act([user], {
        send: () => ApiClient.delete(apiPath`/plataforma/suportes/${user.id}/portais/${empresa_id}`),
        doneText: () => `${user.nome} não tem mais acesso ao Portal ${nome}.`,
      }),
  };
}
