/*
 * Maps the code of a question type to the Portuguese name that users see, or to the record's own
 * description if the code is the one for unknown types.
 */
import type { KnownQuestionType, QuestionTypeCode } from '../../../form/records/formRecords';

/**
 * A known type without a name doesn't compile, so the lookup below needs no fallback.
 */
const LABELS: Record<KnownQuestionType, string> = {
  TEXTO_CURTO: 'Texto Curto',
  TEXTO_LONGO: 'Texto Longo',
  NUMERO: 'Número',
  SIM_NAO: 'Sim/Não',
  LISTA_SUSPENSA: 'Lista Suspensa',
  ESCOLHA_UNICA: 'Escolha Única',
  MULTIPLA_ESCOLHA: 'Múltipla Escolha',
  FOTO: 'Foto',
  NOTA: 'Classificação',
  DATA: 'Data',
  HORA: 'Hora',
  ASSINATURA: 'Assinatura',
  ARQUIVO: 'Anexar Arquivo',
};

interface NamedType {
  codigo: QuestionTypeCode;
  /**
   * The default replaces only undefined; an empty description stays empty.
   */
  descricao?: string;
}

/** For types that only a newer server knows, its description is shown. */
export const questionTypeLabel = ({ codigo, descricao = 'Tipo desconhecido' }: NamedType) =>
  codigo === 'DESCONHECIDO' ? descricao : LABELS[codigo];
