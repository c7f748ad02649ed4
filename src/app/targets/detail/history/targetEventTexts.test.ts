/*
 * Checks the titles, sentences and authors of history events, with the feminine "loja" as the
 * Portal's word for a target.
 */
import { expect, it, test } from 'vitest';
import { type TargetEvent, targetEvent } from '../../../../client/records/target';
import { parse } from '../../../../text/data/schema';
import { describeTargetEvent, targetEventAuthorText, targetEventTitle } from './targetEventTexts';

/**
 * Runs through the schema, which fills in what a test leaves out. The tested functions rely on
 * that, as they read `ator.nome` and `anexo.tipo` without checking for a missing object.
 */
const event = (tipo: string, change: Partial<TargetEvent> = {}) =>
  parse(targetEvent, { id: 'e', tipo, ...change }) as TargetEvent;
const ator = { nome: 'Ana' };
const photo = { tipo: 'FOTO', nome_arquivo: 'fachada.jpg' } as const;
const file = { tipo: 'ARQUIVO', nome_arquivo: 'planta.pdf' } as const;

// Each row holds the title, the sentence and the event. The rows without changes cover the
// defaults: no author leaves just the full stop, and no attachment gives "Anexo." An empty
// sentence is expected where the page draws a list instead.
it.each<[string, string, TargetEvent]>([
  ['Loja criada', 'Criada por importação por Ana.', event('ALVO_CRIADO', { origem: 'IMPORTACAO', ator })],
  ['Loja criada', 'Criada manualmente.', event('ALVO_CRIADO')],
  [
    '3 anexos adicionados',
    '2 fotos · 1 arquivo por Ana.',
    event('ANEXOS_ADICIONADOS', { anexos: [photo, file, photo], ator }),
  ],
  ['Foto removida', 'fachada.jpg por Ana.', event('ANEXO_REMOVIDO', { anexo: photo, ator })],
  ['Arquivo adicionado', 'Anexo.', event('ARQUIVO_ADICIONADO')],
  ['Automação da loja', '', event('AUTOMACAO_APOS_FINALIZACAO')],
  ['Alteração', '', event('ALGO_NOVO')],
  [
    'Responsáveis alterados',
    '',
    event('ALVO_ALTERADO', {
      alteracoes: [{ campo: 'responsaveis.APOIO', label: 'Apoio', valor_anterior: null, valor_novo: 'Bia' }],
    }),
  ],
])('describes an event in a target’s history as "%s" with the detail "%s"', (title, sentence, told) => {
  expect(targetEventTitle(told, 'loja')).toBe(title);
  expect(describeTargetEvent(told, 'loja')).toBe(sentence);
});

test('names the user who has changed a target, or the system if there is none', () => {
  expect(targetEventAuthorText(event('ALVO_ALTERADO', { ator }))).toBe('Usuário: Ana');
  // The same name is introduced differently if the actor's type is `SISTEMA`.
  expect(targetEventAuthorText(event('ALVO_ALTERADO', { ator, ator_tipo: 'SISTEMA' }))).toBe(
    'Autoridade global: Ana',
  );
  expect(targetEventAuthorText(event('ALVO_ALTERADO'))).toBe('Sistema');
});
