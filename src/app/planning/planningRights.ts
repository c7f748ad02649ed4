import { isInAndroidApp } from '../../boot/selectedServer';
import type { PermissionCode } from '../../client/session/permissionLists';
import type { Access } from '../core/session/access/access';

/** What somebody may do with the listed executions. People with a global role only look at them, and take them along. */
export function planningRights({ hasPermission, canOperateExecutions }: Access) {
  const operates = (code: PermissionCode) => canOperateExecutions && hasPermission(code);
  const createsOne = operates('EXECUCOES_CRIAR_INDIVIDUAL');
  const createsBatches = operates('EXECUCOES_CRIAR_LOTE');
  const alters = operates('EXECUCOES_ALTERAR');
  const plans = createsOne || createsBatches || alters;
  return {
    createsOne,
    /** The field workers' app has no page for it. */
    createsBatches: createsBatches && !isInAndroidApp(),
    alters,
    /** Who plans chooses among targets and forms anyway. */
    seesTargets: plans || hasPermission('LOCAIS_VISUALIZAR'),
    seesForms: plans || hasPermission('FORMULARIOS_VISUALIZAR'),
    cancels: operates('EXECUCOES_CANCELAR'),
    imports: hasPermission('EXECUCOES_IMPORTAR'),
    exports: hasPermission('EXECUCOES_EXPORTAR'),
    /** What it takes to fill one. */
    filling: {
      canStart: operates('EXECUCOES_INICIAR'),
      canRespond: operates('EXECUCOES_RESPONDER'),
      canFinalize: operates('EXECUCOES_FINALIZAR'),
    },
  };
}

export type PlanningRights = ReturnType<typeof planningRights>;

/** Only before the work is done. */
export function isCancelable({ status }: { status: string }): boolean {
  return status === 'PENDENTE' || status === 'EM_ANDAMENTO';
}
