/*
 * Describes three sample forms for the upkeep of buildings as plain data, with helpers that make
 * the question drafts. Nothing here has an id: `addForms` creates the ids, turns keys into
 * references and fills in what a draft leaves out. The examples are sample answers and don't
 * become part of the form.
 */
import type { FormDraft } from './formDrafts';
import {
  date,
  file,
  list,
  longText,
  multipleChoice,
  number,
  numericRating,
  photo,
  scoredYesNo,
  shortText,
  signature,
  starRating,
} from './questionDrafts';

/**
 * Forms with the same `categoria` text share one category, so the spelling must match. Only the
 * elevator form asks for a review, so among these it alone can have executions that wait for a
 * review or were sent back. Its first section weighs 2, while sections without `peso` weigh 1. The
 * rule in the fire safety form hides the question with the key `vencidos` once the answer is
 * "Sim"; both the key and the option text must match exactly, or building the form throws an
 * error.
 */
export const BUILDING_FORMS: FormDraft[] = [
  {
    codigo: 'ELEVADOR',
    nome: 'Vistoria de elevador',
    categoria: 'Preventiva',
    geolocalizacao_modo: 'EXIGE_INICIO_E_FINALIZACAO',
    exige_revisao_superior: true,
    sections: [
      {
        nome: 'Casa de máquinas',
        peso: 2,
        questions: [
          scoredYesNo('O acesso estava trancado e sinalizado?'),
          numericRating('Estado dos cabos de tração', { obrigatoria: true, permite_observacao: true }),
          number('Temperatura do motor (°C)', [35, 80], { obrigatoria: true, valor_maximo: 120 }),
        ],
      },
      {
        nome: 'Cabine',
        questions: [
          multipleChoice('Funcionam', {
            pontua: true,
            options: [
              ['Interfone', 3],
              ['Luz de emergência', 3],
              ['Botão de alarme', 4],
              ['Ventilação', 1],
            ],
          }),
          starRating('Nivelamento nas paradas', { obrigatoria: true }),
          photo('Foto do painel', { obrigatoria: true, minimo_fotos: 1 }),
          signature('Assinatura do síndico ou zelador'),
        ],
      },
    ],
  },
  {
    codigo: 'INCENDIO',
    nome: 'Sistema de combate a incêndio',
    categoria: 'Preventiva',
    sections: [
      {
        nome: 'Extintores e hidrantes',
        questions: [
          number('Extintores no prédio', [6, 40], { obrigatoria: true }),
          scoredYesNo('Todos estão dentro da validade?', {
            rules: [{ when: 'Sim', action: 'OCULTAR_PERGUNTA', target: 'vencidos' }],
          }),
          shortText('Onde estão os vencidos?', {
            key: 'vencidos',
            examples: ['Garagem, 2º subsolo', 'Hall do 7º andar'],
          }),
          date('Último teste dos hidrantes', [-180, -10], { obrigatoria: true }),
          file('Planilha dos testes', { maximo_arquivos: 1 }),
        ],
      },
    ],
  },
  {
    codigo: 'VISITA-TECNICA',
    nome: 'Visita técnica',
    categoria: 'Atendimento',
    sections: [
      {
        nome: 'Atendimento',
        questions: [
          list('Motivo', {
            options: [
              ['Orçamento', 0],
              ['Reclamação', 0],
              ['Acompanhamento', 0],
            ],
          }),
          longText('Relato', {
            obrigatoria: true,
            examples: ['Vazamento na bomba 2, peça encomendada.', 'Orçamento entregue à administradora.'],
          }),
          signature('Assinatura do responsável'),
        ],
      },
    ],
  },
];
