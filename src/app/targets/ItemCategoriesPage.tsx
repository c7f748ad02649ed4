/*
 * Lists item categories with name and status by configuring the shared list page, which gets the
 * same two fields for its form. Creating, editing and deleting each depend on the matching
 * permission for forms, so whoever may edit forms may edit categories.
 */
import { category } from '../../form/authoring/records';
import { ResourceListPage } from '../core/grid/ResourceListPage';
import { useAuth } from '../core/session/authContext';

export function ItemCategoriesPage() {
  const { hasPermission } = useAuth();
  return (
    <ResourceListPage
      title="Categorias de Itens"
      singular="Categoria de Itens"
      endpoint="/itens/categorias"
      record={category}
      columns={[
        { key: 'nome', label: 'Nome' },
        { key: 'ativo', label: 'Status', format: 'status' },
      ]}
      fields={[
        { name: 'nome', label: 'Nome', required: true },
        { name: 'ativo', label: 'Ativo', type: 'boolean' },
      ]}
      canCreate={hasPermission('FORMULARIOS_CRIAR')}
      canEdit={hasPermission('FORMULARIOS_EDITAR')}
      canDelete={hasPermission('FORMULARIOS_EXCLUIR')}
    />
  );
}
