/*
 * Turns a fixed table of descriptions into the list of question type records, giving each code an
 * id from one random source.
 */
import type { QuestionTypeRecord } from '../../../../src/form/authoring/records';
import type { KnownQuestionType } from '../../../../src/form/records/formRecords';
import { SampleRandom } from '../random';

/**
 * The Record type makes a missing or unknown code a compile error. The order of the keys is also
 * the order of the records and of their ids.
 */
const DESCRIPTIONS: Record<KnownQuestionType, string> = {
  TEXTO_CURTO: 'Uma resposta de uma linha.',
  TEXTO_LONGO: 'Um texto de vários parágrafos.',
  NUMERO: 'Um número, com limites se preciso.',
  NOTA: 'Uma nota em estrelas ou em números.',
  SIM_NAO: 'Uma escolha entre sim e não.',
  LISTA_SUSPENSA: 'Uma opção de uma lista que se abre.',
  ESCOLHA_UNICA: 'Uma opção entre as que estão à vista.',
  MULTIPLA_ESCOLHA: 'Quantas opções forem necessárias.',
  DATA: 'Um dia do calendário.',
  HORA: 'Um horário do dia.',
  FOTO: 'Fotos feitas na hora ou da galeria.',
  ASSINATURA: 'Uma assinatura desenhada na tela.',
  ARQUIVO: 'Documentos, planilhas ou outros arquivos.',
};

export function createQuestionTypes(): QuestionTypeRecord[] {
  const random = new SampleRandom('question types');
  return Object.entries(DESCRIPTIONS).map(([codigo, descricao]) => ({
    id: random.id(),
    codigo: codigo as KnownQuestionType,
    descricao,
  }));
}
