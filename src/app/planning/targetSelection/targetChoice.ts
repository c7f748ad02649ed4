/** A target as it is offered for new executions, whoever offers it: the server's lists, or the phone's own copy. */
import type {
  TargetClassification,
  TargetRecord,
  TargetResponsibleLink,
} from '../../../client/records/target';

type OfferedLink = Pick<TargetResponsibleLink, 'usuario_id' | 'papel' | 'nome' | 'codigo_identificacao'>;

export interface TargetChoice
  extends Pick<
    TargetRecord,
    | 'id'
    | 'nome'
    | 'ativo'
    | 'cidade'
    | 'estado'
    | 'latitude'
    | 'longitude'
    | 'responsavel_usuario_id'
    | 'responsavel_apoio_usuario_id'
  > {
  codigo_externo: string | null;
  classificacoes: TargetClassification[];
  responsaveis: OfferedLink[];
  /** Absent where everything that is listed can be chosen. */
  selecionavel?: boolean;
  indisponibilidade?: { mensagem?: string } | null;
  /** Who would get the execution, where the server decides. */
  executor_resolvido?: { id: string; nome: string; identificacao_label?: string } | null;
}

export const isSelectable = ({ selecionavel }: TargetChoice) => selecionavel !== false;

export function refusalText(target: TargetChoice): string | null {
  if (isSelectable(target)) return null;
  return target.indisponibilidade?.mensagem || 'Indisponível para este modo de executor.';
}

export const resolvedExecutorText = ({ executor_resolvido: executor }: TargetChoice) =>
  executor?.identificacao_label || executor?.nome || '';
