/*
 * Tests the logic of the target list that needs no rendering: the status read from the address,
 * the filter by responsible users, the lines of a card, and the check of the navigation state. The
 * functions are called directly with small inputs. Expected texts such as 'Sem responsáveis'
 * depend on the default vocabulary, so a change to that vocabulary can break them.
 */
import { describe, expect, it } from 'vitest';
import { type TargetRecord, targetFilterOptions } from '../../../client/records/target';
import { parse } from '../../../text/data/schema';
import { lowerFirst } from '../../../text/words/casing';
import { WITHOUT_VALUE } from '../../core/grid/filters/filterDefinitions';
import { toPortalWords } from '../../core/vocabulary/portalWords';
import { DEFAULT_VOCABULARY } from '../../core/vocabulary/vocabulary';
import { targetCardLines } from './targetCardLines';
import { isTargetCreationRequest } from './targetCreationRequest';
import { buildTargetFilters, statusFilterFromUrl } from './targetFilters';

/**
 * Built as in `useTargetList`, with `lowerFirst`, because the expected texts have these words in
 * lower case within a sentence.
 */
const words = toPortalWords(DEFAULT_VOCABULARY, lowerFirst);

// '%20Inativo' covers both the trimming and the case. 'outro' and the empty query reach the
// default branch.
it.each([
  ['status=todos', []],
  ['status=%20Inativo', ['false']],
  ['status=TRUE', ['true']],
  ['status=outro', ['true']],
  ['', ['true']],
])('opening the target list with the URL query "%s" sets its status filter to %j', (address, status) => {
  expect(statusFilterFromUrl(new URLSearchParams(address))).toEqual(status);
});

describe('filter by responsible users', () => {
  // Goes through `parse` with the real schema, as a server response would. The lists are left out
  // of the input, so the filter has no people to offer.
  function filterFor(mayLook: boolean, exists: boolean) {
    const options = { can_filter_without_responsibles: mayLook, empty_options: { sem_responsaveis: exists } };
    return buildTargetFilters(words, parse(targetFilterOptions, options)).responsavel_ativo_usuario_ids;
  }

  it('the filter offers “Sem responsáveis” only if such targets exist and the user may see them', () => {
    // With no people, the length counts the extra entry alone: 1 if both flags are true, 0 if
    // either is false.
    const counts = [filterFor(true, true), filterFor(true, false), filterFor(false, true)];
    expect(counts.map((filter) => filter.options.length)).toEqual([1, 0, 0]);
  });

  it.each([
    [[], 'Todos'],
    [['a', 'b'], '2 itens selecionados'],
    [[WITHOUT_VALUE], 'Sem responsáveis'],
    [['a', WITHOUT_VALUE, 'b'], 'Sem responsáveis + 2 selecionado(s)'],
  ])('the closed filter shows the selected responsible users %j as "%s"', (chosen, text) => {
    expect(filterFor(true, true).closedText?.(chosen)).toBe(text);
  });
});

it('a target’s card shows only the selected columns, and “0 m” for a tolerance of 0', () => {
  // The cast allows a target with just the members under test. City and state are absent, which
  // gives '—' and not '', so that line stays; the description is a single space and its line goes.
  const target = { numero: '12', raio_tolerancia_metros: 0, descricao: ' ' } as TargetRecord;
  // 'cidade' and 'endereco' are each one of several columns of their line, and still bring up the
  // whole line: the address shows the number although 'numero' isn't selected.
  const visible = ['endereco', 'raio_tolerancia_metros', 'descricao', 'cidade'];
  expect(targetCardLines(target, visible)).toEqual([
    { label: 'Cidade/UF', value: '—' },
    { label: 'Endereço', value: '12' },
    { label: 'Raio de tolerância', value: '0 m' },
  ]);
  expect(targetCardLines(target, [])).toEqual([]);
});

it('registers a target for a new execution only if the page was opened from that execution', () => {
  const visit = {
    createTargetForExecution: true,
    source: 'execution-individual-target-create',
    returnTo: '/execucoes/nova/individual',
    formId: 'f1',
    executorId: 'u1',
  };
  expect(isTargetCreationRequest(visit)).toBe(true);
  // Each change spoils one member of a valid visit. The text 'true' must not pass for the boolean,
  // while the additional `executorId` above does no harm.
  for (const change of [{ formId: '' }, { returnTo: '/outra' }, { createTargetForExecution: 'true' }]) {
    expect(isTargetCreationRequest({ ...visit, ...change })).toBe(false);
  }
  expect(isTargetCreationRequest(null)).toBe(false);
});
