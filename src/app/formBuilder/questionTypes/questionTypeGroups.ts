/** Question types in the dialog that adds a question. Ratings are offered twice: by stars and by a number. */
import type { QuestionTypeRecord } from '../../../form/authoring/records';
import type { QuestionRequestBody } from '../../../form/authoring/structure';
import { DEFAULT_FILE_CATEGORIES } from '../../../form/fileChecks';
import type { KnownQuestionType, QuestionTypeCode } from '../../../form/records/formRecords';
import { questionTypeLabel } from './questionTypeLabels';

interface QuestionPreset {
  /** By default the title, description and icon are those of the type. */
  title?: string;
  description?: string;
  icon?: QuestionTypeCode;
  /** Initial values of the question, in addition to those that all new questions have. */
  values?: Partial<QuestionRequestBody>;
}

const TEXT = 'Texto e Números';
const CHOICE = 'Escolha e Opções';
const RATING_AND_MEDIA = 'Avaliação e Mídia';
const TIME = 'Data e Hora';

/** In the order of the dialog. A new question type doesn't compile until it has an entry in this table. */
const TYPE_GROUPS: Readonly<Record<KnownQuestionType, { group: string; ways?: QuestionPreset[] }>> = {
  TEXTO_CURTO: { group: TEXT },
  TEXTO_LONGO: { group: TEXT },
  NUMERO: { group: TEXT },
  SIM_NAO: { group: CHOICE },
  ESCOLHA_UNICA: { group: CHOICE },
  MULTIPLA_ESCOLHA: { group: CHOICE },
  LISTA_SUSPENSA: { group: CHOICE },
  NOTA: {
    group: RATING_AND_MEDIA,
    ways: [
      {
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
    ],
  },
  FOTO: { group: RATING_AND_MEDIA },
  ASSINATURA: { group: RATING_AND_MEDIA },
  ARQUIVO: {
    group: RATING_AND_MEDIA,
    ways: [
      {
        values: { maximo_arquivos: 1, tamanho_maximo_mb: 10, tipos_permitidos: [...DEFAULT_FILE_CATEGORIES] },
      },
    ],
  },
  DATA: { group: TIME },
  HORA: { group: TIME },
};

/** Entry in the dialog that adds a question. */
export interface QuestionTypeChoice {
  type: QuestionTypeRecord;
  title: string;
  description: string;
  icon: QuestionTypeCode;
  values: Partial<QuestionRequestBody>;
}

/** Includes only types that the server supports, and no empty groups. */
export function groupQuestionTypes(
  types: readonly QuestionTypeRecord[],
): { title: string; choices: QuestionTypeChoice[] }[] {
  return [TEXT, CHOICE, RATING_AND_MEDIA, TIME]
    .map((title) => ({
      title,
      choices: Object.entries(TYPE_GROUPS)
        .filter(([, { group }]) => group === title)
        .flatMap(([code, { ways = [{}] }]) => {
          const type = types.find(({ codigo }) => codigo === code);
          return type ? ways.map((way) => buildQuestionTypeChoice(type, way)) : [];
        }),
    }))
    .filter(({ choices }) => choices.length > 0);
}

const buildQuestionTypeChoice = (
  type: QuestionTypeRecord,
  { values = {}, ...way }: QuestionPreset,
): QuestionTypeChoice => ({
  title: questionTypeLabel(type),
  description: type.descricao,
  icon: type.codigo,
  ...way,
  type,
  values,
});
