/** Chooses the banner of the conflict dialog: the state of the conflict, and what the user can do. */
import type { ConflictResolutionView } from '../../../../offline/dormant/reconciliation/conflictView';
import { isAwaitingFinishAfterReconciliation } from './conflictControls';

/**
 * What the alert at the top of the dialog displays. The severities are those the MUI `Alert`
 * accepts.
 */
export interface ConflictBanner {
  severity: 'success' | 'info' | 'warning' | 'error';
  title: string;
  description: string;
}

/**
 * Only the fields the rules read. It must include the status and the error code, because
 * `isAwaitingFinishAfterReconciliation` is used directly as a rule's condition.
 */
export type BannerFacts = Pick<
  ConflictResolutionView,
  | 'hasBaseline'
  | 'errorCode'
  | 'reconciliationStatus'
  | 'hasPendingApply'
  | 'fifoBlocked'
  | 'hasPlan'
  | 'divergentCount'
  | 'canDecide'
>;

/**
 * A rule extends the banner it leads to, so the matching rule can be returned as the result
 * without copying.
 */
interface BannerRule extends ConflictBanner {
  /** The rule applies to these error codes, or where `applies` returns true. */
  codes?: readonly (string | null)[];
  /**
   * An alternative to the codes, not an extra condition: if a rule has both, either one is enough.
   */
  applies?: (view: BannerFacts) => boolean;
}

/** The first rule that applies is shown: conflicts that can't be resolved come before those that only have to wait. */
const RULES: readonly BannerRule[] = [
  {
    codes: ['RECONCILIATION_BASELINE_UNVERIFIABLE'],
    // A missing baseline wins over every error code, since this rule is first. It matches the
    // controls, which offer nothing without a baseline.
    applies: ({ hasBaseline }) => !hasBaseline,
    severity: 'warning',
    title: 'Reconciliação automática indisponível para este pacote',
    description:
      'Esta execução foi gravada sem base de comparação verificável para reconciliação automática. As respostas locais permanecem integralmente preservadas neste aparelho.',
  },
  {
    codes: ['LOCALFIRST_EXECUTION_FINALIZED', 'LOCALFIRST_EXECUTION_AWAITING_REVIEW'],
    severity: 'error',
    title: 'Execução já concluída no servidor',
    description:
      'Esta execução já foi finalizada ou enviada para revisão no servidor. Execuções encerradas não podem ser reabertas; o pacote local foi preservado neste aparelho.',
  },
  {
    codes: [
      'LOCALFIRST_EXECUTION_CANCELLED',
      'LOCALFIRST_EXECUTION_REJECTED',
      'LOCALFIRST_EXECUTION_REMOVED',
      'WORK_PACKAGE_ASSIGNMENT_REMOVED',
    ],
    severity: 'error',
    title: 'Execução encerrada ou removida no servidor',
    description:
      'Esta execução foi cancelada, reprovada ou removida no servidor. Nenhuma alteração pode ser aplicada; os dados locais permanecem preservados.',
  },
  {
    codes: [
      'RECONCILIATION_PREPARATION_REPLACED',
      'RECONCILIATION_SNAPSHOT_INCOMPATIBLE',
      'WORK_PACKAGE_STATUS_CHANGED',
    ],
    severity: 'error',
    title: 'Configuração administrativa alterada',
    description:
      'O formulário, o Alvo ou o executor desta execução foi alterado pela administração após o preparo offline. As respostas locais foram preservadas sem remapeamento automático.',
  },
  {
    codes: ['RECONCILIATION_BASELINE_EXPIRED'],
    severity: 'error',
    title: 'Prazo de reconciliação expirado',
    description:
      'O prazo da autorização de preparação desta execução expirou. Os dados locais permanecem preservados neste aparelho.',
  },
  {
    applies: isAwaitingFinishAfterReconciliation,
    severity: 'info',
    title: 'Respostas reconciliadas no servidor (execução em andamento)',
    description:
      'As respostas deste pacote já foram aplicadas e aceitas no servidor sem concluir a execução. Para continuar ou finalizar, recarregue ou utilize o fluxo online quando conectado; o pacote original permanece preservado sem novas reaplicações.',
  },
  {
    codes: ['RECONCILIATION_PACKAGE_ALREADY_APPLIED'],
    severity: 'warning',
    title: 'Pacote já aplicado no servidor',
    description:
      'Este pacote offline já possui uma reconciliação registrada no servidor. Reenvie apenas a confirmação pendente caso exista, ou consulte o histórico atualizado.',
  },
  {
    codes: ['RECONCILIATION_OPERATION_PENDING'],
    severity: 'info',
    title: 'Operação de reconciliação já reservada',
    description:
      'Já existe uma tentativa anterior aguardando confirmação com o mesmo identificador original. Reenvie a confirmação pendente antes de alterar decisões.',
  },
  {
    codes: ['RECONCILIATION_PLAN_STALE'],
    severity: 'warning',
    title: 'O servidor recebeu novas alterações',
    description:
      'As respostas no servidor mudaram desde a última análise. Analise novamente o conflito para atualizar a comparação antes de aplicar.',
  },
  {
    codes: ['RECONCILIATION_PERMISSION_DENIED', 'RECONCILIATION_IDENTITY_DENIED'],
    severity: 'warning',
    title: 'Permissão insuficiente para reconciliar divergências',
    description:
      'Seu perfil ou autorização offline atual não possui permissão para decidir conflitos divergentes. Os dados locais permanecem preservados.',
  },
  {
    // From here on the rules look at the state of the conflict rather than at error codes, so they
    // are reached only if no earlier rule matched. A code that no rule lists also ends up here. A
    // pending request comes before the queue: if `hasPendingApply` and `fifoBlocked` are both
    // true, the user is told about the unconfirmed request.
    applies: ({ hasPendingApply }) => hasPendingApply,
    severity: 'info',
    title: 'Envio da reconciliação pendente de confirmação',
    description:
      'A decisão já foi registrada neste aparelho. Reenvie para confirmar o recebimento pelo servidor sem alterar a operação.',
  },
  {
    // Comes before the check for a plan, so a blocked execution shows the queue as the reason even
    // if its answers haven't been compared yet.
    applies: ({ fifoBlocked }) => fifoBlocked,
    severity: 'warning',
    title: 'Aguardando resolução da execução anterior na fila FIFO',
    description:
      'Existe outra execução anterior pendente ou em conflito à frente na fila de envio. Você pode analisar e preparar decisões aqui, mas a aplicação só será liberada após resolver a execução anterior.',
  },
  {
    // Must stay above the rule for zero differences. Without a plan nothing has been compared, and
    // a count of 0 would otherwise be announced as compatible answers.
    applies: ({ hasPlan }) => !hasPlan,
    severity: 'info',
    title: 'Alterações concorrentes detectadas',
    description:
      'Esta execução recebeu alterações no servidor enquanto estava offline. Analise o conflito para comparar as respostas.',
  },
  {
    // Comes before the check of permissions, as there is nothing to decide: concluding such a
    // conflict doesn't require the permission to reconcile.
    applies: ({ divergentCount }) => divergentCount === 0,
    severity: 'success',
    title: 'Respostas compatíveis para reconciliação',
    description:
      'As alterações feitas neste aparelho e no servidor são independentes ou iguais e podem ser reconciliadas sem perda de dados.',
  },
];

/**
 * Returns the first matching rule, or else one of two banners for answers that differ. Those two
 * aren't in the table because one depends on the permission, which is not part of the view, and
 * the other has the count in its title.
 */
export function conflictBanner(view: BannerFacts, hasReconcilePermission: boolean): ConflictBanner {
  // An error code of null matches no list, so a view without an error is judged by the conditions
  // alone. A rule without codes, or without a condition, simply fails that half of the test.
  const rule = RULES.find(({ codes, applies }) => codes?.includes(view.errorCode) || applies?.(view));
  if (rule) return rule;
  // Reached only with a plan, a count other than 0, no pending request and no blocked queue. Both
  // the view and the user's permission must allow deciding, the same pair that
  // `conflictDialogControls` requires before it offers the choices.
  if (!view.canDecide || !hasReconcilePermission) {
    return {
      severity: 'warning',
      title: 'Permissão necessária para decidir respostas divergentes',
      description:
        'Existem respostas diferentes entre este aparelho e o servidor, mas seu perfil ou autorização atual não possui a permissão de reconciliação (EXECUCOES_RECONCILIAR). Os dados locais permanecem preservados.',
    };
  }
  // The count goes into the title: with two differing answers it begins with “2 pergunta(s)”.
  return {
    severity: 'warning',
    title: `${view.divergentCount} pergunta(s) com respostas diferentes`,
    description:
      'Escolha para cada pergunta abaixo se deseja usar a resposta gravada neste aparelho ou manter a resposta atual do servidor.',
  };
}
