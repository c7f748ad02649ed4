import type { FormDraft } from './formDrafts';
import { list, longText, number, photo, signature, singleChoice, time, yesNo } from './questionDrafts';

/** Forms for a repair and for the check that follows it. */
export const MAINTENANCE_FORMS: FormDraft[] = [
  {
    codigo: 'MANUTENCAO',
    nome: 'Manutenção corretiva',
    categoria: 'Manutenção',
    geolocalizacao_modo: 'EXIGE_INICIO_E_FINALIZACAO',
    exige_revisao_superior: true,
    sections: [
      {
        nome: 'O problema',
        questions: [
          list('Equipamento', {
            options: [
              ['Balcão refrigerado', 0],
              ['Ar-condicionado', 0],
              ['Forno', 0],
              ['Porta automática', 0],
            ],
          }),
          longText('Descreva o defeito', {
            obrigatoria: true,
            exige_foto: true,
            minimo_fotos: 1,
            maximo_fotos: 5,
            examples: [
              'O compressor liga e desliga a cada dois minutos.',
              'A porta não fecha até o fim e o motor aquece.',
            ],
          }),
          singleChoice('Urgência', {
            options: [
              ['Parou a operação', 0],
              ['Atrapalha', 0],
              ['Pode esperar', 0],
            ],
            rules: [{ when: 'Pode esperar', action: 'OCULTAR_PERGUNTA', target: 'parada' }],
          }),
          time('Desde que horas está parado?', { key: 'parada' }),
        ],
      },
      {
        nome: 'O reparo',
        questions: [
          longText('Serviço realizado', {
            obrigatoria: true,
            examples: ['Troca do relé e limpeza do condensador.', 'Ajuste do trilho e troca do sensor.'],
          }),
          number('Tempo de serviço (minutos)', [15, 180], { obrigatoria: true, valor_minimo: 5 }),
          photo('Fotos depois do reparo', { obrigatoria: true, minimo_fotos: 1 }),
          signature('Assinatura de quem acompanhou'),
        ],
      },
    ],
  },
  {
    codigo: 'CONFERENCIA',
    nome: 'Conferência do reparo',
    categoria: 'Manutenção',
    sections: [
      {
        nome: 'Conferência',
        questions: [
          yesNo('O equipamento continua funcionando?', {
            key: 'funciona',
            rules: [{ when: 'Sim', action: 'OCULTAR_PERGUNTA', target: 'novo defeito' }],
          }),
          longText('O que voltou a acontecer?', {
            key: 'novo defeito',
            examples: ['O barulho voltou depois de dois dias.'],
          }),
        ],
      },
    ],
  },
];
