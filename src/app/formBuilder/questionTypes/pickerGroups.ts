/** The ways to ask that the builder offers. A rating may be given in two, and so is offered twice. */
import type { QuestionTypeRecord } from '../../../form/authoring/records';
import type { QuestionValues } from '../../../form/authoring/structure';
import { DEFAULT_FILE_CATEGORIES } from '../../../form/fileChecks';
import type { QuestionTypeCode } from '../../../form/records/formRecords';
import { questionTypeLabel } from './questionTypeLabels';

interface PickerEntry {
  type: QuestionTypeCode;
  /** Where they differ from what the type has. */
  title?: string;
  description?: string;
  icon?: QuestionTypeCode;
  /** What a new question has besides that which all new ones have. */
  values?: Partial<QuestionValues>;
}

const PICKER_GROUPS: { title: string; entries: PickerEntry[] }[] = [
  {
    title: 'Texto e Números',
    entries: [{ type: 'TEXTO_CURTO' }, { type: 'TEXTO_LONGO' }, { type: 'NUMERO' }],
  },
  {
    title: 'Escolha e Opções',
    entries: [
      { type: 'SIM_NAO' },
      { type: 'ESCOLHA_UNICA' },
      { type: 'MULTIPLA_ESCOLHA' },
      { type: 'LISTA_SUSPENSA' },
    ],
  },
  {
    title: 'Avaliação e Mídia',
    entries: [
      {
        type: 'NOTA',
        description: 'Avaliação gráfica por estrelas (2 a 10)',
        values: {
          pontua: true,
          nota_maxima: 5,
          nota_modo_entrada: 'ESTRELAS',
          nota_permite_decimal: false,
          nota_casas_decimais: 0,
        },
      },
      {
        type: 'NOTA',
        title: 'Nota Numérica',
        description: 'Campo numérico de 0 até 1.000 com precisão configurável',
        icon: 'NUMERO',
        values: {
          pontua: true,
          nota_maxima: 10,
          nota_modo_entrada: 'NUMERICO',
          nota_permite_decimal: true,
          nota_casas_decimais: 2,
        },
      },
      { type: 'FOTO' },
      { type: 'ASSINATURA' },
      {
        type: 'ARQUIVO',
        values: { maximo_arquivos: 1, tamanho_maximo_mb: 10, tipos_permitidos: [...DEFAULT_FILE_CATEGORIES] },
      },
    ],
  },
  { title: 'Data e Hora', entries: [{ type: 'DATA' }, { type: 'HORA' }] },
];

/** A way to ask, ready to be offered. */
export interface QuestionChoice {
  type: QuestionTypeRecord;
  title: string;
  description: string;
  icon: QuestionTypeCode;
  values: Partial<QuestionValues>;
}

/** The server says which types there are; groups without any are left out. */
export function offeredQuestionTypes(
  types: readonly QuestionTypeRecord[],
): { title: string; choices: QuestionChoice[] }[] {
  return PICKER_GROUPS.map(({ title, entries }) => ({
    title,
    choices: entries.flatMap(({ values = {}, ...entry }) =>
      types
        .filter(({ codigo }) => codigo === entry.type)
        .map((type) => ({
          title: questionTypeLabel(type),
          description: type.descricao,
          icon: type.codigo,
          ...entry,
          type,
          values,
        })),
    ),
  })).filter(({ choices }) => choices.length > 0);
}
