/** The reasons that reviewers can choose for a decision, and the validation of new ones. */
import type { ReviewReason } from '../../../form/records/reviewRecords';

export type ReasonValues = Omit<ReviewReason, 'id' | 'ordem'>;

type DecisionField = 'permite_aprovacao' | 'permite_reprovacao' | 'permite_solicitar_correcao';

export const REASON_DECISIONS: readonly {
  key: DecisionField;
  label: string;
  color: 'success' | 'error' | 'warning';
  checkboxLabel: string;
}[] = [
  { key: 'permite_aprovacao', label: 'Aprovação', color: 'success', checkboxLabel: 'Permitir na Aprovação' },
  { key: 'permite_reprovacao', label: 'Reprovação', color: 'error', checkboxLabel: 'Permitir na Reprovação' },
  {
    key: 'permite_solicitar_correcao',
    label: 'Correção',
    color: 'warning',
    checkboxLabel: 'Permitir na Solicitação de Correção',
  },
];

const NEW_REASON: ReasonValues = {
  codigo: '',
  nome: '',
  descricao: null,
  permite_aprovacao: false,
  permite_reprovacao: true,
  permite_solicitar_correcao: true,
  exige_comentario: false,
  ativo: true,
};

/** Returns only the fields of the form, without others that the server may send. */
export function toReasonFormValues(reason: ReasonValues | null): ReasonValues {
  const { codigo, nome, descricao, exige_comentario, ativo, ...decisions } = reason ?? NEW_REASON;
  const { permite_aprovacao, permite_reprovacao, permite_solicitar_correcao } = decisions;
  return {
    codigo,
    nome,
    descricao,
    permite_aprovacao,
    permite_reprovacao,
    permite_solicitar_correcao,
    exige_comentario,
    ativo,
  };
}

/** Returns errors by field, in the form's order. The three decisions are one field, named after the first. */
export function validateReason(values: ReasonValues): Partial<Record<keyof ReasonValues, string>> {
  return {
    ...(!values.codigo.trim() && { codigo: 'Código é obrigatório.' }),
    ...(!values.nome.trim() && { nome: 'Nome é obrigatório.' }),
    ...(!REASON_DECISIONS.some(({ key }) => values[key]) && {
      permite_aprovacao: 'O motivo deve permitir pelo menos uma decisão.',
    }),
  };
}

export function toReasonRequest(values: ReasonValues): ReasonValues {
  return {
    ...values,
    codigo: values.codigo.trim().toLocaleUpperCase('pt-BR'),
    nome: values.nome.trim(),
    descricao: values.descricao?.trim() || null,
  };
}

/** Returns all ids after swapping a reason with its neighbour; null if it has none on that side. */
export function moveReason(ids: readonly string[], id: string, step: 1 | -1): string[] | null {
  const from = ids.indexOf(id);
  const neighbour = ids[from + step];
  if (from < 0 || neighbour === undefined) return null;
  return ids.with(from, neighbour).with(from + step, id);
}
