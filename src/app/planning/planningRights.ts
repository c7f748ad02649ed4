import { isInAndroidApp } from '../../boot/selectedServer';
import type { PermissionCode } from '../../client/session/permissionLists';
import type { Access } from '../core/session/access/access';

/** What the user may do with the listed executions. Users with a global role can only view, import and export them. */
export function getPlanningRights({ hasPermission, canOperateExecutions }: Access) {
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
    cancels: operates('EXECUCOES_CANCELAR'),
    imports: hasPermission('EXECUCOES_IMPORTAR'),
    exports: hasPermission('EXECUCOES_EXPORTAR'),
    filling: {
      canStart: operates('EXECUCOES_INICIAR'),
      canRespond: operates('EXECUCOES_RESPONDER'),
      canFinalize: operates('EXECUCOES_FINALIZAR'),
    },
  };
}

export type PlanningRights = ReturnType<typeof getPlanningRights>;

export function isExecutionCancelable({ status }: { status: string }): boolean {
  return status === 'PENDENTE' || status === 'EM_ANDAMENTO';
}
