/** The three decisions that end a round of a review, with their texts, endpoints and resulting status. */
import type { ReviewStatus } from '../../../../../form/records/executionRecords';
import { inflect, phrase } from '../../../../../text/words/agreement';
import type { PortalWords } from '../../../../core/vocabulary/portalWords';

/**
 * The decision dialog sends these values as `acao` when it asks for the reasons, so they are part
 * of the API and not just internal names.
 */
export type ReviewAction = 'APROVAR' | 'REPROVAR' | 'SOLICITAR_AJUSTE';

/**
 * What the panel and the dialog need to know of a decision, so that neither has to branch on the
 * action. Texts are functions because the words for review and execution come from the portal.
 */
interface ActionDefinition {
  /** The last part of the request's path. */
  path: string;
  /** The review's status after this decision. */
  status: ReviewStatus;
  button: string;
  /**
   * Used for the buttons and also as the severity of an alert, so it has to be a value that both
   * accept.
   */
  color: 'success' | 'error' | 'warning';
  /**
   * If true, the dialog can't be confirmed without a reason; if false, a reason can still be
   * given.
   */
  needsReason: boolean;
  title: (words: PortalWords) => string;
  /**
   * Shown before confirming, whereas `doneText` is for the time after it.
   */
  consequence: (words: PortalWords) => string;
  doneText: (words: PortalWords) => string;
}

/**
 * For approving and rejecting, where the execution stays finished and only the review's status
 * changes. The agreement helpers fit article and participle to the portal's word.
 */
const formatDecisionConsequence = ({ execution, review }: PortalWords, status: string) =>
  `${phrase('A', execution)} permanecerá ${inflect('Finalizada', execution)} e o status ${phrase('da', review)} passará para ${status}.`;

/**
 * The Record type makes a missing action a compile error.
 */
export const REVIEW_ACTIONS: Readonly<Record<ReviewAction, ActionDefinition>> = {
  APROVAR: {
    path: 'aprovar',
    status: 'APROVADA',
    button: 'Aprovar',
    color: 'success',
    needsReason: false,
    title: ({ review }) => `Aprovar ${review}`,
    consequence: (words) => formatDecisionConsequence(words, 'Aprovada'),
    doneText: ({ review }) => `Aprovação registrada ${phrase('à', review)} com sucesso.`,
  },
  REPROVAR: {
    path: 'reprovar',
    status: 'REPROVADA',
    button: 'Reprovar',
    color: 'error',
    needsReason: true,
    title: ({ review }) => `Reprovar ${review}`,
    consequence: (words) => formatDecisionConsequence(words, 'Reprovada'),
    doneText: ({ review }) => `Reprovação registrada ${phrase('à', review)} com sucesso.`,
  },
  SOLICITAR_AJUSTE: {
    path: 'solicitar-ajuste',
    status: 'AJUSTE_SOLICITADO',
    button: 'Solicitar correção',
    color: 'warning',
    needsReason: true,
    title: () => 'Solicitar correção',
    // Has its own text, as here the execution's status changes too.
    consequence: ({ execution }) =>
      `${phrase('A', execution)} assumirá o status 'Correção solicitada' para que o executor faça os ajustes necessários e ressubmeta.`,
    doneText: ({ execution }) =>
      `Correção solicitada com sucesso. ${phrase('A', execution)} está ${inflect('liberada', execution)} para ajustes do executor.`,
  },
};

/**
 * String keys keep their order of insertion, so the buttons appear as approve, reject, request
 * correction. The cast is needed because Object.keys returns plain strings.
 */
export const REVIEW_ACTION_NAMES = Object.keys(REVIEW_ACTIONS) as ReviewAction[];
