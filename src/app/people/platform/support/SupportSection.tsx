/*
 * Shows the internal support users as cards, with a chip for each linked Portal, and opens the
 * dialogs to create a user or link a Portal. The users and Portals come in as props, while
 * useSupportUserActions holds which dialog is open and sends the changes. Deleting a chip removes
 * that link, and choosing a Portal in the dialog adds one.
 */
import { Button, Chip, Stack, Typography } from '@mui/material';
import type { PlatformPortal, SupportUser } from '../../../../client/records/people/platform';
import { countText } from '../../../../text/numbers';
import { CardList } from '../../../core/grid/cards/CardList';
import { RecordCard } from '../../../core/grid/cards/RecordCard';
import { ignoreSecondClick } from '../../../core/presses/secondClicks';
import { ChipRow } from '../../../core/widgets/chips/ChipRow';
import { LinkPortalDialog } from '../../shared/LinkPortalDialog';
import { portalDisplayName } from '../portals/portalColumns';
import { SectionHeader } from '../SectionHeader';
import { SupportUserDialog } from './SupportUserDialog';
import { useSupportUserActions } from './useSupportUserActions';

interface SupportSectionProps {
  users: SupportUser[];
  /** Undefined while loading. */
  portals: PlatformPortal[] | undefined;
}

/** Support users, and the Portals that each of them can enter. */
export function SupportSection({ users, portals }: SupportSectionProps) {
  // Called here and not in the dialogs, because those are unmounted on closing. The draft of a
  // half-written user therefore survives until SupportUserDialog is mounted again and receives it.
  const actions = useSupportUserActions();
  // The user whose link dialog is open, or null. The same value supplies the dialog's title, its
  // person and the target of the link, so these can't differ.
  const { linking } = actions;

  // Until the Portals are loaded the link buttons are disabled, and the dialog also waits for
  // them, as its options can't be worked out without the list. The chips need only the user's own
  // links and are shown regardless, but are disabled while an action is running.
  return (
    <section>
      <SectionHeader
        title="Suporte"
        count={countText(users.length, 'usuário interno', 'usuários internos')}
        actionText="Novo Suporte"
        onAction={actions.openUserDialog}
      />
      <Typography variant="body2" color="textSecondary" sx={{ mb: 1.5 }}>
        Quem perde um Portal perde o acesso na hora: as sessões abertas nele são encerradas.
      </Typography>
      <CardList
        label="Usuários de Suporte"
        list={{ rows: users }}
        rowKey={({ id }) => id}
        emptyText="Nenhum usuário de Suporte cadastrado para a plataforma."
      >
        {(user) => (
          <RecordCard>
            <Stack direction="row" spacing={2} sx={{ justifyContent: 'space-between', alignItems: 'center' }}>
              <div>
                <Typography sx={{ fontWeight: 700 }}>{user.nome}</Typography>
                <Typography variant="body2" sx={{ overflowWrap: 'anywhere' }}>
                  {user.email}
                </Typography>
              </div>
              <Button variant="outlined" disabled={!portals} onClick={() => actions.openPortalDialog(user)}>
                Vincular
              </Button>
            </Stack>
            {user.portais.length === 0 ? (
              <Typography variant="body2" color="textSecondary">
                Sem Portais vinculados
              </Typography>
            ) : (
              <ChipRow>
                {user.portais.map((portal) => (
                  <Chip
                    key={portal.empresa_id}
                    label={portal.nome}
                    disabled={actions.isActionRunning}
                    onClickCapture={ignoreSecondClick}
                    onDelete={() => actions.unlink(user, portal)}
                  />
                ))}
              </ChipRow>
            )}
          </RecordCard>
        )}
      </CardList>
      {actions.isCreating && (
        <SupportUserDialog
          draft={actions.draft}
          onClose={actions.closeAndKeepDraft}
          onSave={actions.create}
        />
      )}
      {linking && portals && (
        <LinkPortalDialog
          title={`Vincular Portal a ${linking.nome}`}
          saveText="Vincular"
          person={linking}
          portals={listPortalsWithoutAccess(linking, portals)}
          onClose={actions.closePortalDialog}
          onSave={(portalId) => actions.link(linking, portalId)}
        />
      )}
    </section>
  );
}

/**
 * Keeps active Portals that the user isn't linked to. With A active and linked, B active and C
 * inactive, only B is offered. If nothing is left the result is an empty list.
 */
const listPortalsWithoutAccess = ({ portais }: SupportUser, portals: PlatformPortal[]) =>
  portals
    .filter(({ id, ativo }) => ativo && !portais.some(({ empresa_id }) => empresa_id === id))
    .map((portal) => ({ id: portal.id, nome: portalDisplayName(portal) }));
