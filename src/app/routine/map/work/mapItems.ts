/** What the worker's list hands over to be shown on the map. */
import type { ListedExecution, TargetPosition } from '../../../../form/records/executionRecords';
import type { PortalWords } from '../../../core/vocabulary/portalWords';

export type RoutineMapTab = 'execucoes' | 'revisoes';

/** An open execution, or an open review of one. */
export interface RoutineMapItem extends Omit<ListedExecution, 'created_at' | 'formulario_id'> {
  kind: 'EXECUCAO' | 'REVISAO';
  alvo_localizacao: TargetPosition;
  /** The list's word for the status, which also knows of work that only the phone has. */
  status_label?: string;
  acao_disponivel?: string | null;
  acao_label?: string;
  /** Opens or starts it; absent when there is nothing to do. */
  onAction?: () => void;
}

export interface RoutineMapViewProps {
  /** Names the list whose rows these are. Whoever comes back to it finds the map as they left it. */
  listName: string;
  items: RoutineMapItem[];
  onShowList: () => void;
  onRefresh: () => void;
  isRefreshing: boolean;
  words: PortalWords;
  tab: RoutineMapTab;
  /** Whose work it is: the person's own, or that of their team. */
  scope?: 'PROPRIAS' | 'EQUIPE';
}
