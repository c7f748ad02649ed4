/** What the runner works out again at every key that a worker presses, in a form as large as they get. */
import type { AnswerPayload } from '../../src/form/executionRecords';
import type {
  FormQuestion,
  FormRule,
  FormSection,
  FormSnapshot,
  RuleAction,
} from '../../src/form/formRecords';
import { offlineProtocolFor } from '../../src/form/offlineEligibility';
import { evaluateRulesForAnswers } from '../../src/form/rules/evaluation';
import { computeScoreSummary } from '../../src/form/scores/scoring';
import { median } from '../timing';

const QUESTIONS = 500;
const QUESTIONS_PER_SECTION = 25;
const ROUNDS = 200;
const ACTIONS: RuleAction[] = ['OCULTAR_PERGUNTA', 'MOSTRAR_PERGUNTA', 'OBRIGAR_PERGUNTA', 'MOSTRAR_SECAO'];

const idOf = (kind: string, index: number) => `${kind}-0000-4000-8000-${String(index).padStart(12, '0')}`;

function frozen(kind: string, index: number) {
  const id = idOf(kind, index);
  return { id, id_original: id, snapshot_id: idOf(`${kind}5`, index), deleted_at: null, ativa: true };
}

/** Every other question is a choice, the rest are numbers; each has two rules, on questions and sections ahead. */
function buildQuestion(index: number): FormQuestion {
  const isChoice = index % 2 === 0;
  const options = [0, 1, 2, 3].map((place) => ({
    ...frozen('0b', index * 4 + place),
    descricao: `Opção ${place}`,
    ordem: place,
    pontuacao: place * 1.5,
  }));
  const rules = [1, 2].map((step): FormRule => {
    const tipo_acao = ACTIONS[(index + step) % ACTIONS.length] ?? 'OCULTAR_PERGUNTA';
    const target = (index + step * 7) % QUESTIONS;
    const isOnSection = tipo_acao === 'MOSTRAR_SECAO';
    return {
      ...frozen('0c', index * 2 + step),
      nome: null,
      descricao: null,
      tipo_condicao: isChoice ? 'OPCAO' : 'NUMERICO',
      opcao_origem_id: isChoice ? idOf('0b', index * 4 + step) : null,
      operador_comparacao: isChoice ? null : 'GTE',
      valor_comparacao: isChoice ? null : 2.5,
      tipo_acao,
      pergunta_destino_id: isOnSection ? null : idOf('0a', target),
      secao_destino_id: isOnSection ? idOf('0d', Math.floor(target / QUESTIONS_PER_SECTION)) : null,
    };
  });
  return {
    ...frozen('0a', index),
    tipo_pergunta_codigo: isChoice ? 'ESCOLHA_UNICA' : 'NOTA',
    titulo: `Pergunta ${index}`,
    descricao: null,
    ordem: index,
    peso: 1,
    obrigatoria: true,
    permite_observacao: true,
    pontua: true,
    options: isChoice ? options : [],
    rules,
  };
}

function buildForm(): FormSnapshot {
  const sections = Array.from({ length: QUESTIONS / QUESTIONS_PER_SECTION }, (_, section): FormSection => {
    const first = section * QUESTIONS_PER_SECTION;
    return {
      ...frozen('0d', section),
      nome: `Seção ${section}`,
      descricao: null,
      ordem: section,
      peso: 1,
      nova_pagina: true,
      questions: Array.from({ length: QUESTIONS_PER_SECTION }, (_, place) => buildQuestion(first + place)),
    };
  });
  return {
    snapshot_schema_version: 1,
    formulario: {
      id: idOf('0e', 0),
      nome: 'Vistoria',
      geolocalizacao_modo: 'NAO_EXIGE',
      mostrar_pontuacao: true,
    },
    secoes: sections,
  };
}

export async function run() {
  // As it comes from the server or the vault.
  const form: FormSnapshot = JSON.parse(JSON.stringify(buildForm()));
  const structure = {
    execution: { status: 'EM_ANDAMENTO' as const, formulario_snapshot: form },
    sections: form.secoes,
  };
  const answers = form.secoes
    .flatMap((section) => section.questions)
    .map(({ id, options }, index): AnswerPayload => {
      const option = options[index % 4];
      return option ? { pergunta_id: id, opcao_id: option.id } : { pergunta_id: id, valor_numero: index % 5 };
    });
  const answerIndex = new Map(answers.map((answer) => [answer.pergunta_id, answer]));

  const times = Array.from({ length: ROUNDS }, () => {
    const start = performance.now();
    evaluateRulesForAnswers(form, answerIndex);
    computeScoreSummary(form, answers);
    if (offlineProtocolFor(structure) !== 2) throw new Error('The form to measure cannot be filled offline.');
    return performance.now() - start;
  });
  const [first = 0, ...later] = times;
  return [
    {
      name: 'rules, score and readiness of 500 questions with 1,000 rules (under 16 ms)',
      value: `${median(later).toFixed(1)} ms, at worst ${Math.max(...later).toFixed(1)} ms, the first time ${first.toFixed(1)} ms`,
    },
  ];
}
