/**
 * A sample process with everything that processes can have: parallel branches, a return to an earlier stage, and every
 * error that the process viewer explains. Its forms are created last, so there are no executions of them.
 */
import type { QuestionTypeRecord } from '../../../../src/form/authoring/records';
import type { Portal } from '../../data/backendData';
import type { StoredFile } from '../../data/files';
import type { Process } from '../../data/forms';
import { SampleRandom } from '../random';
import type { FormDraft } from './formDrafts';
import { addForms } from './forms';
import { addProcess, type ProcessDraft } from './processes';
import { longText, numericRating, signature, yesNo } from './questionDrafts';

const FORMS: [codigo: string, nome: string, ativo?: boolean][] = [
  ['OBRA-PLANO', 'Plano da obra'],
  ['OBRA-LAUDO', 'Laudo técnico'],
  ['OBRA-ORCAMENTO', 'Orçamento'],
  ['OBRA-COMPRA', 'Compra de material'],
  ['OBRA-SERVICO', 'Serviço de obra'],
  ['OBRA-CONFERENCIA', 'Conferência da obra'],
  ['OBRA-LIMPEZA', 'Limpeza depois da obra'],
  ['OBRA-ENTREGA', 'Entrega da obra'],
  ['OBRA-GARANTIA', 'Acompanhamento da garantia', false],
];

/**
 * Every form gets the same four questions, and its one section repeats the form's name. Only the
 * warranty form is inactive, as `ativo` defaults to true.
 */
const drafts = FORMS.map(
  ([codigo, nome, ativo = true]): FormDraft => ({
    codigo,
    nome,
    ativo,
    categoria: 'Obras',
    sections: [
      {
        nome,
        questions: [
          yesNo('O local estava liberado?'),
          longText('O que foi feito?', { obrigatoria: true }),
          numericRating('Como está o local?'),
          signature('Assinatura'),
        ],
      },
    ],
  }),
);

/**
 * Six trades with six steps each give 36 stages. The names built from them, such as 'Laudo:
 * Fachada', are also how the transitions find their stages, so renaming a trade or step used in
 * the hand-written transitions makes `addProcess` throw.
 */
const TRADES = ['Fachada', 'Telhado', 'Elétrica', 'Hidráulica', 'Elevadores', 'Incêndio'];
/** Stages of each trade, in order. */
const STEPS: [name: string, codigo: string][] = [
  ['Laudo', 'OBRA-LAUDO'],
  ['Orçamento', 'OBRA-ORCAMENTO'],
  ['Compra', 'OBRA-COMPRA'],
  ['Serviço', 'OBRA-SERVICO'],
  ['Conferência', 'OBRA-CONFERENCIA'],
  ['Limpeza', 'OBRA-LIMPEZA'],
];

export function addRenovationProcess(
  portal: Portal,
  types: QuestionTypeRecord[],
  illustration: StoredFile,
): void {
  // The forms and both processes draw from this one source in turn, so an extra draw shifts what
  // later steps receive.
  const random = new SampleRandom('building works');
  const forms = addForms(portal, drafts, types, illustration, random).map(({ form }) => form);
  // Several stages can share a form: the six 'Laudo' stages and 'Laudo avulso' all use OBRA-LAUDO.
  // An unknown code stops the build here.
  const stage = (nome: string, code: string): ProcessDraft['stages'][number] => {
    const form = forms.find(({ codigo }) => codigo === code);
    if (!form) throw new Error(`There is no form ${code}.`);
    return [nome, form];
  };
  // Each trade adds seven transitions: one from the plan, five between its steps and one to the
  // delivery. In the `slice(1)` map, index 0 is 'Orçamento' while `STEPS[0]` is 'Laudo', so
  // `STEPS[index]` is the step before. The six arrivals in group 'Entrega' make one convergence.
  const works = addProcess(portal, random, {
    nome: 'Reforma completa do prédio',
    runtime_version: 3,
    stages: [
      stage('Plano da obra', 'OBRA-PLANO'),
      ...TRADES.flatMap((trade) => STEPS.map(([step, code]) => stage(`${step}: ${trade}`, code))),
      stage('Entrega ao cliente', 'OBRA-ENTREGA'),
      stage('Garantia', 'OBRA-GARANTIA'),
      stage('Laudo avulso', 'OBRA-LAUDO'),
    ],
    transitions: [
      ...TRADES.flatMap((trade) => [
        { from: 'Plano da obra', to: `Laudo: ${trade}` },
        ...STEPS.slice(1).map(([step], index) => ({
          from: `${STEPS[index]?.[0]}: ${trade}`,
          to: `${step}: ${trade}`,
        })),
        { from: `Limpeza: ${trade}`, to: 'Entrega ao cliente', group: 'Entrega' },
      ]),
      { from: 'Conferência: Elétrica', to: 'Serviço: Elétrica', modo: 'RETORNO' },
      { from: 'Entrega ao cliente', to: 'Garantia' },
      // errors: an endless loop, a return to a stage that doesn't come before, and a transition without a type
      { from: 'Conferência: Fachada', to: 'Orçamento: Fachada', ordem: 2 },
      { from: 'Conferência: Telhado', to: 'Serviço: Hidráulica', modo: 'RETORNO' },
      { from: 'Laudo: Incêndio', to: 'Serviço: Incêndio', modo: null, ordem: 2 },
    ],
    targetActions: [
      ['Entrega ao cliente', 'ATIVAR_ALVO'],
      ['Entrega ao cliente', 'ASSOCIAR_CLASSIFICACAO'],
      ['Entrega ao cliente', 'DESASSOCIAR_CLASSIFICACAO'],
    ],
  });
  // The alerts need ids that exist only after `addProcess` has built the graph. Setting them on
  // the returned revision also changes the one stored in the portal.
  works.grafo.alertas = createSampleAlerts(works);
  addProcess(portal, random, {
    nome: 'Serviço avulso',
    stages: [stage('Serviço', 'OBRA-SERVICO'), stage('Conferência', 'OBRA-CONFERENCIA')],
    transitions: [
      { from: 'Serviço', to: 'Conferência' },
      { from: 'Conferência', to: 'Serviço', modo: 'RETORNO' },
    ],
  });
}

/** One alert of each kind, attached to a suitable part of the process. */
function createSampleAlerts({ id, grafo }: Process['revisoes'][number]) {
  const { nos, arestas, convergencias } = grafo;
  // The first three transitions belong to the Fachada branch: plan to Laudo, Laudo to Orçamento,
  // Orçamento to Compra. Reordering the draft moves the alerts to others.
  const [first, second, third] = arestas;
  const places: [entity: string, id: string | undefined, codes: string[]][] = [
    ['revisao', id, ['ENTRADA_AUSENTE', 'RUNTIME_DESCONHECIDO']],
    ['etapa', nos.find(({ formulario_ativo }) => !formulario_ativo)?.id, ['FORMULARIO_INDISPONIVEL']],
    ['automacao', first?.automacao_id, ['AUTOMACAO_ORIGEM_INVALIDA']],
    ['acao', first?.id, ['TRANSICAO_INCONSISTENTE']],
    ['acao', second?.id, ['ACAO_AUTOMACAO_INVALIDA']],
    ['acao', third?.id, ['ACAO_DESTINO_INVALIDO']],
    [
      'grupo',
      convergencias[0]?.grupo_id,
      ['CONVERGENCIA_INCOMPLETA', 'SLOT_INCONSISTENTE', 'AND_VERSAO_INCOMPATIVEL'],
    ],
  ];
  // Each code becomes its own alert, so the seven places give ten alerts: the first place has two
  // codes and the last has three.
  return places.flatMap(([entidade_tipo, entidade_id = '', codes]) =>
    codes.map((codigo) => ({ codigo, entidade_tipo, entidade_id })),
  );
}
