import { isInAndroidApp } from '../../boot/selectedServer';
import type { PermissionCode } from '../../client/session/permissionLists';
import type { Access } from '../core/session/access/access';
import { getFillingRights } from '../core/session/access/fillingRights';

/** What the user may do with the listed executions. Users with a global role can only view, import and export them. */
export function getPlanningRights(access: Access) {
  const { hasPermission, canOperateExecutions } = access;
  const filling = getFillingRights(access);
  const operates = (code: PermissionCode) => canOperateExecutions && hasPermission(code);
  const createsOne = operates('EXECUCOES_CRIAR_INDIVIDUAL');
  const createsBatches = operates('EXECUCOES_CRIAR_LOTE');
  const alters = operates('EXECUCOES_ALTERAR');
  const plans = createsOne || createsBatches || alters;
  return {
    createsOne,
    /** The Android app has no page for batches. */
    createsBatches: createsBatches && !isInAndroidApp(),
    alters,
    /** Planners see all targets and forms, as they choose among them. */
    seesTargets: plans || hasPermission('LOCAIS_VISUALIZAR'),
    seesForms: plans || hasPermission('FORMULARIOS_VISUALIZAR'),
    imports: hasPermission('EXECUCOES_IMPORTAR'),
    exports: hasPermission('EXECUCOES_EXPORTAR'),
    cancels: filling.canCancel,
    filling,
  };
}

export type PlanningRights = ReturnType<typeof getPlanningRights>;

export function isExecutionCancelable({ status }: { status: string }): boolean {
  return status === 'PENDENTE' || status === 'EM_ANDAMENTO';
}
