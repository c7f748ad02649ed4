/*
 * Lists the Portals and lets the owner create, edit and deactivate them. useRecordActions keeps
 * track of the Portal being edited and provides the dialog's closing and the removal's
 * confirmation. Saving goes through the save function, which also takes care of the session, as
 * the change may concern the Portal the owner is signed in to. The rows come from the parent, and
 * the storage query is passed on to the columns.
 */
import DeleteIcon from '@mui/icons-material/Delete';
import EditIcon from '@mui/icons-material/Edit';
import type { UseQueryResult } from '@tanstack/react-query';
import { ApiClient } from '../../../../client/apiClient';
import {
  type PlatformPortal,
  type PortalSave,
  platformPortal,
  type StorageUsage,
} from '../../../../client/records/people/platform';
import { responseData } from '../../../../client/responses';
import { formatCnpj } from '../../../../text/cnpj';
import { list } from '../../../../text/data/schema';
import { countText } from '../../../../text/numbers';
import { usePrepareFilteredListLink } from '../../../core/grid/address/useInitialUrlParams';
import { RecordTableOrCards } from '../../../core/grid/RecordTableOrCards';
import { useRecordActions } from '../../../core/saving/useRecordActions';
import { useSessionReload } from '../../../core/session/access/useSessionReload';
import { useAuth } from '../../../core/session/authContext';
import { createSuccessMessageFormatter } from '../../../core/widgets/notices/actionName';
import { IDENTITY_LIST_KEY } from '../../identities/list/useGlobalUserList';
import { SectionHeader } from '../SectionHeader';
import { PortalDialog } from './PortalDialog';
import { portalColumns, portalDisplayName } from './portalColumns';
import { type PortalValues, portalFormValues, toPortalSaveRequest } from './portalForm';

interface PortalsSectionProps {
  portals: PlatformPortal[];
  /**
   * The whole query result, not just its data, so that the columns can tell sizes still loading
   * from missing ones.
   */
  usage: UseQueryResult<StorageUsage>;
}

/**
 * Finds the Portal that a creation request would have made, or returns undefined. Both CNPJs go
 * through formatCnpj, so the punctuation typed makes no difference, and “ Alfa ” matches a stored
 * “Alfa”. Inactive Portals are passed over, because a removed one stays in the list and may have
 * the same name and CNPJ.
 */
async function findCreatedPortal({ nome, cnpj }: PortalSave): Promise<PlatformPortal | undefined> {
  const portals = await responseData(ApiClient.get('/plataforma/portais'), list(platformPortal));
  return portals.find(
    (portal) => portal.ativo && portal.nome === nome.trim() && formatCnpj(portal.cnpj) === formatCnpj(cnpj),
  );
}

export function PortalsSection({ portals, usage }: PortalsSectionProps) {
  const portalId = useAuth().session?.user.empresa_id;
  // Called with the identity list's key when a users link is clicked. React Router runs a link's
  // onClick before it navigates, so the preparation comes before the list opens.
  const handOver = usePrepareFilteredListLink();
  const access = useSessionReload();
  const records = useRecordActions({
    endpoint: '/plataforma/portais',
    record: platformPortal,
    // Converts a loaded Portal in the same way as save converts the form of an existing one, with
    // false for “new”. The two results therefore have the same shape and can be compared.
    valuesOf: (portal) => toPortalSaveRequest(portalFormValues(portal), false),
    findMade: findCreatedPortal,
    changes: 'portal',
    removal: {
      title: 'Excluir Portal',
      message: (portal) =>
        `O Portal “${portalDisplayName(portal)}” será inativado e deixará de aparecer para novas operações. Esta ação só é permitida quando não há vínculos operacionais.`,
    },
  });

  async function save(values: PortalValues) {
    const named = createSuccessMessageFormatter();
    // Empty for a new Portal. This one value decides the kind of request, the records passed to
    // trackChange and the message.
    const portal = records.edited?.record;
    // deactivating the Portal that the owner is signed in to ends their session
    const saving = access.withSessionReload(
      records.send(toPortalSaveRequest(values, !portal)),
      portal?.id === portalId,
    );
    // Must come before closing: if it rejects, the dialog stays open with what was entered. A new
    // Portal has no earlier record to pass, hence the empty list.
    await records.trackChange(saving, portal ? [portal] : []);
    records.close();
    access.showOutcome(named(portal ? 'Portal atualizado.' : 'Portal criado.'));
  }

  return (
    <section>
      <SectionHeader
        title="Portais"
        count={countText(portals.length, 'cadastrado', 'cadastrados')}
        actionText="Novo Portal"
        onAction={records.create}
      />
      <RecordTableOrCards
        label="Portais"
        list={{ rows: portals }}
        columns={{ visible: portalColumns(usage, () => handOver(IDENTITY_LIST_KEY)) }}
        rowKey={({ id }) => id}
        rowActions={(portal) => [
          { label: 'Editar Portal', word: 'Editar', icon: EditIcon, onClick: () => records.edit(portal) },
          {
            label: 'Excluir Portal',
            word: 'Excluir',
            icon: DeleteIcon,
            color: 'error',
            refusal: portalRemovalRefusalText(portal),
            // Asks for the removal; the confirmation it leads to is rendered at the end of the
            // section.
            onClick: () => records.remove(portal),
          },
        ]}
        actionsLast
        // narrow, so that the table fits beside the menu on small desktop screens
        actionsWidth={80}
        maxHeight="60dvh"
        emptyText="Nenhum Portal cadastrado. Crie um Portal para iniciar uma nova operação SaaS."
      />
      {records.edited && (
        <PortalDialog portal={records.edited.record} onClose={records.close} onSave={save} />
      )}
      {records.confirmation}
    </section>
  );
}

/** Portals are never deleted, only deactivated. Inactive ones can't be removed again. */
function portalRemovalRefusalText({ pode_excluir, ativo }: PlatformPortal): string | null {
  // Links are checked first, so an inactive Portal that still has some reports the links. Null
  // means that removal is allowed.
  if (!pode_excluir) return 'Exclusão bloqueada por vínculos';
  return ativo ? null : 'Este Portal já está inativo.';
}
