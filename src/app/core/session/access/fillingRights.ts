import type { PermissionCode } from '../../../../client/session/permissionLists';
import type { Access } from './access';

/** Returns which steps of an execution the user may take. Users with a global role may take none. */
export function getFillingRights({ hasPermission, canOperateExecutions }: Access) {
  const isAllowed = (code: PermissionCode) => canOperateExecutions && hasPermission(code);
  return {
    canStart: isAllowed('EXECUCOES_INICIAR'),
    canRespond: isAllowed('EXECUCOES_RESPONDER'),
    canFinalize: isAllowed('EXECUCOES_FINALIZAR'),
    canCancel: isAllowed('EXECUCOES_CANCELAR'),
  };
}
