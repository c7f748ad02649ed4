/**
 * Whether a saved photo, file or signature may be removed here and now, and where it is kept. What becomes of one that is
 * still on its way to the server is decided in `src/offline/evidence/removalRecords.ts`.
 */
import type { LocalFirstState } from '../../../form/localFirstState';

interface RemovalRequest {
  mediaId: string;
  /** Only this phone has it. */
  isLocalCustody: boolean;
  localFirst: boolean;
  editable: boolean;
  canRespond: boolean;
  hasOfflineIdentity: boolean;
  offline: boolean;
  localFirstState?: LocalFirstState;
  localTargetExists: boolean;
  /** The server has its bytes already, although the phone still keeps it. */
  localTargetStaged: boolean;
}

export type MediaRemovalDecision =
  | { kind: 'DENY'; code: string; reason: string }
  | { kind: 'LOCAL_REMOVE' | 'SERVER_REMOVE'; mediaId: string };

const deny = (code: string, reason: string): MediaRemovalDecision => ({ kind: 'DENY', code, reason });

export function decideMediaRemoval(request: RemovalRequest): MediaRemovalDecision {
  const { mediaId, localFirstState: state } = request;
  if (!request.editable || !request.canRespond) {
    return deny('MEDIA_REMOVAL_NOT_EDITABLE', 'Esta execução não permite remover mídias no estado atual.');
  }
  if (!request.isLocalCustody) {
    return request.offline
      ? deny(
          'SYNCED_MEDIA_REMOVAL_REQUIRES_ONLINE',
          'Esta mídia já foi sincronizada com o servidor e só pode ser removida com conexão ativa.',
        )
      : { kind: 'SERVER_REMOVE', mediaId };
  }
  if (!request.localFirst || !request.hasOfflineIdentity) {
    return deny(
      'MEDIA_REMOVAL_UNAUTHORIZED',
      'Autorização offline indisponível para remover esta mídia local.',
    );
  }
  if (state && state !== 'EM_PREENCHIMENTO_LOCAL') {
    return deny(
      'MEDIA_REMOVAL_NOT_EDITABLE',
      'Esta execução já foi finalizada no aparelho e não permite remover mídias.',
    );
  }
  if (request.localTargetStaged) {
    return deny(
      'SYNCED_MEDIA_REMOVAL_REQUIRES_ONLINE',
      'Esta mídia já foi enviada para sincronização e não pode ser removida localmente.',
    );
  }
  if (!request.localTargetExists) {
    return deny('LOCAL_MEDIA_NOT_FOUND', 'Mídia local não encontrada para remoção.');
  }
  return { kind: 'LOCAL_REMOVE', mediaId };
}
