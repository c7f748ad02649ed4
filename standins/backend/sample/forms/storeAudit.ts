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
  singleChoice,
  starRating,
  time,
  yesNo,
} from './questionDrafts';

/**
 * A form with all thirteen question types, rules that show, hide and require questions, an image, two pages and a
 * score.
 */
export const STORE_AUDIT: FormDraft = {
  codigo: 'PADRAO-LOJA',
  nome: 'Auditoria de padrão de loja',
  descricao: 'Percorra a loja na ordem das seções, sempre acompanhado da gerência.',
  categoria: 'Qualidade',
  geolocalizacao_modo: 'EXIGE_INICIO_E_FINALIZACAO',
  exige_revisao_superior: true,
  sections: [
    {
      nome: 'Fachada e estacionamento',
      questions: [
        shortText('Quem acompanhou a visita?', { examples: ['Gerente', 'Subgerente da manhã'] }),
        scoredYesNo('A fachada está limpa e iluminada?', {
          permite_observacao: true,
          rules: [
            { when: 'Não', action: 'MOSTRAR_PERGUNTA', target: 'foto da fachada' },
            { when: 'Não', action: 'OBRIGAR_PERGUNTA', target: 'foto da fachada' },
          ],
        }),
        photo('Fotografe o problema da fachada', { key: 'foto da fachada' }),
        starRating('Organização do estacionamento', {
          obrigatoria: true,
          classificacao_descricao_minima: 'Desorganizado',
          classificacao_descricao_maxima: 'Impecável',
        }),
      ],
    },
    {
      nome: 'Hortifrúti',
      peso: 2,
      questions: [
        singleChoice('Frescor dos produtos expostos', {
          illustrated: true,
          pontua: true,
          options: [
            ['Ótimo', 10],
            ['Bom', 7],
            ['Regular', 4],
            ['Ruim', 0],
          ],
        }),
        multipleChoice('O que você encontrou no setor?', {
          pontua: true,
          options: [
            ['Reposição em dia', 5],
            ['Etiquetas corretas', 3],
            ['Produtos amassados', -2],
            ['Balança sem lacre', -4],
          ],
        }),
        numericRating('Nota geral do setor', { obrigatoria: true }),
        photo('Foto da banca principal', { obrigatoria: true, minimo_fotos: 1 }),
      ],
    },
    {
      nome: 'Frente de caixa',
      questions: [
        list('Movimento da loja', {
          options: [
            ['Baixo', 0],
            ['Normal', 0],
            ['Alto', 0],
          ],
          rules: [{ when: 'Baixo', action: 'OCULTAR_PERGUNTA', target: 'pico' }],
        }),
        time('Desde que horas há mais movimento?', { key: 'pico' }),
        number('Quantos caixas estavam abertos?', [2, 14], { obrigatoria: true, valor_maximo: 40 }),
        yesNo('Havia fila com mais de cinco pessoas?', {
          rules: [{ when: 'Sim', action: 'MOSTRAR_SECAO', target: 'filas' }],
        }),
      ],
    },
    {
      nome: 'Filas',
      key: 'filas',
      questions: [
        number('Quantas pessoas havia na maior fila?', [6, 14], {
          obrigatoria: true,
          valor_minimo: 6,
          valor_maximo: 60,
        }),
        longText('O que foi feito para reduzir a espera?', {
          examples: ['Abertura de mais dois caixas.', 'A gerência deslocou a equipe da reposição.'],
        }),
      ],
    },
    {
      nome: 'Encerramento',
      nova_pagina: true,
      questions: [
        longText('Comentários para a gerência', {
          examples: [
            'Loja em ordem. Manter a rotina de reposição da manhã.',
            'Rever a sinalização do estacionamento e a limpeza da entrada.',
          ],
        }),
        date('Próxima visita combinada', [7, 30]),
        file('Plano de ação da gerência'),
        signature('Assinatura da gerência'),
      ],
    },
  ],
};
