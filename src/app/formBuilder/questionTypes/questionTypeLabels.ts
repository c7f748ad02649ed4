import type { QuestionTypeCode } from '../../../form/records/formRecords';

const LABELS: Record<QuestionTypeCode, string> = {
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

/** A newer server may know more types: then it must say by itself what they are. */
export const questionTypeLabel = ({ codigo, descricao = codigo }: { codigo: string; descricao?: string }) =>
  (LABELS as Partial<Record<string, string>>)[codigo] ?? descricao;
