import type { ListedExecution, TargetPosition } from '../../../../form/records/executionRecords';
import type { PortalWords } from '../../../core/vocabulary/portalWords';

export type RoutineMapTab = 'execucoes' | 'revisoes';

/** An open execution, or an open review of one. */
export interface RoutineMapItem extends Omit<ListedExecution, 'created_at' | 'formulario_id'> {
  kind: 'EXECUCAO' | 'REVISAO';
  alvo_localizacao: TargetPosition;
  /** Label of the status on the server, or of the progress on this phone. */
  status_label?: string;
  acao_disponivel?: string | null;
  acao_label?: string;
  /** Starts or opens the execution or review. Missing if the user can do neither. */
  onAction?: () => void;
}

export interface RoutineMapViewProps {
  /** Key under which the map's position is remembered. */
  viewStateKey: string;
  items: RoutineMapItem[];
  onShowList: () => void;
  onRefresh: () => void;
  isRefreshing: boolean;
  words: PortalWords;
  tab: RoutineMapTab;
  /** Whether these are the user's own executions or the team's. */
  scope?: 'PROPRIAS' | 'EQUIPE';
}
