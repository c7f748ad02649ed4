import DeleteIcon from '@mui/icons-material/Delete';
import EditIcon from '@mui/icons-material/Edit';
import type { UseQueryResult } from '@tanstack/react-query';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import type { PlatformPortal, StorageUsage } from '../../../../client/records/people/platform';
import { useListHandover } from '../../../core/grid/address/useArrivalAddress';
import { RecordRows } from '../../../core/grid/RecordRows';
import { recordNow } from '../../../core/grid/records/recordNow';
import { useRecordChanges } from '../../../core/grid/records/useRecordChanges';
import { useAccessChange } from '../../../core/session/access/useAccessChange';
import { useAuth } from '../../../core/session/authContext';
import { LIST_SCREEN } from '../../identities/list/useIdentityList';
import { SectionHeader } from '../SectionHeader';
import { PortalDialog } from './PortalDialog';
import { displayName, portalColumns } from './portalColumns';
import { type PortalValues, portalValues, savedPortal } from './portalForm';

interface PortalsSectionProps {
  portals: PlatformPortal[];
  usage: UseQueryResult<StorageUsage>;
}

async function putPortal(portal: PlatformPortal, edits: Partial<PortalValues>) {
  const now = await recordNow(ApiClient.get('/plataforma/portais'), portal);
  const values = { ...portalValues(now), ...edits };
  return ApiClient.put(apiPath`/plataforma/portais/${portal.id}`, savedPortal(values, false));
}

export function PortalsSection({ portals, usage }: PortalsSectionProps) {
  const portalId = useAuth().session?.user.empresa_id;
  const handOver = useListHandover();
  const access = useAccessChange();
  const records = useRecordChanges<PlatformPortal>({
    endpoint: '/plataforma/portais',
    changes: 'portal',
    removal: {
      title: 'Excluir Portal',
      message: (portal) =>
        `O Portal “${displayName(portal)}” será inativado e deixará de aparecer para novas operações. Esta ação só é permitida quando não há vínculos operacionais.`,
    },
  });

  async function save(values: PortalValues, edits: Partial<PortalValues>) {
    const portal = records.edited?.record;
    const request = portal
      ? putPortal(portal, edits)
      : ApiClient.post('/plataforma/portais', savedPortal(values, true));
    // whoever closes the Portal in which they are signed in is signed out of it
    await records.change(access.follow(request, portal?.id === portalId));
    records.close();
    access.tellDone(portal ? 'Portal atualizado.' : 'Portal criado.');
  }

  return (
    <section>
      <SectionHeader
        title="Portais"
        count={`${portals.length} cadastrados`}
        actionText="Novo Portal"
        onAction={records.create}
      />
      <RecordRows
        label="Portais"
        list={{ rows: portals }}
        columns={{ visible: portalColumns(usage, () => handOver(LIST_SCREEN)) }}
        rowKey={({ id }) => id}
        rowActions={(portal) => [
          { label: 'Editar Portal', word: 'Editar', icon: EditIcon, onClick: () => records.edit(portal) },
          {
            label: 'Excluir Portal',
            word: 'Excluir',
            icon: DeleteIcon,
            color: 'error',
            refusal: portal.pode_excluir === true ? null : 'Exclusão bloqueada por vínculos',
            onClick: () => records.remove(portal),
          },
        ]}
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
