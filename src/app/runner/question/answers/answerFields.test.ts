/*
 * Tests the helpers behind the answer inputs without rendering anything: the sign button, option
 * matching, the hints and captions of number and rating fields, and the listener that commits
 * times. Most of them are plain functions checked against literal Portuguese texts. The listener
 * gets a fake field that sends the events a browser would.
 */
import { expect, test } from 'vitest';
import { isOptionChosen } from '../../../../form/answers';
import type { FormQuestion } from '../../../../form/records/formRecords';
import { option, question } from '../../../../form/testForm';
import { toggleOption } from './choices/listActiveOptions';
import { numberLimitsHint } from './numbers/numberLimitsHint';
import { countFilledStars, ratingErrorText, ratingScaleCaption } from './numbers/ratingTexts';
import { toggleNumberSign } from './numbers/signToggle';
import { attachTimeCommitListener } from './timeCommits';

// A lone minus sign is no number yet, so it isn't saved. Removing it leaves an empty field, which
// counts as an answer to save. Zero takes no sign: “0,0” becomes “0”, and nothing is saved.
test.each([
  ['', '-', false],
  ['-', '', true],
  ['12', '-12', true],
  ['-1,5', '1,5', true],
  ['0,0', '0', false],
])('the +/− button turns the number “%s” into “%s”, and saves it: %s', (typed, number, isAnswer) => {
  expect(toggleNumberSign(typed)).toEqual({ number, isAnswer });
});

test('recognises a selected option even if the answer names the original of which it is a copy', () => {
  const frozen = option('copy', { id_original: 'living' });
  expect(isOptionChosen(frozen, ['living'])).toBe(true);
  // Unticking removes the original's id, although the option's own id is “copy”. Ticking, on the
  // next line, adds the option's own id.
  expect(toggleOption(frozen, { optionIds: ['other', 'living'] })).toEqual(['other']);
  expect(toggleOption(frozen, { optionIds: ['other'] })).toEqual(['other', 'copy']);
});

// Forbidding negative numbers acts as a minimum of 0 when no minimum is set, hence “De 0 a
// 1.500,5”. Without any limit the hint is empty.
test.each<[Partial<FormQuestion>, string]>([
  [{ valor_minimo: 6, valor_maximo: 60 }, 'De 6 a 60'],
  [{ valor_maximo: 1500.5, permite_negativo: false }, 'De 0 a 1.500,5'],
  [{ valor_minimo: -5 }, 'A partir de -5'],
  [{ valor_maximo: 0, permite_zero: false }, 'Até 0, exceto zero'],
  [{ permite_zero: false }, 'Qualquer número, exceto zero'],
  [{}, ''],
])('the hint below a number field with the limits %j is “%s”', (limits, hint) => {
  expect(numberLimitsHint(question('q', { tipo_pergunta_codigo: 'NUMERO', ...limits }))).toBe(hint);
});

const nota = (fields: Partial<FormQuestion>) => question('q', { tipo_pergunta_codigo: 'NOTA', ...fields });

test('a rating question explains its scale, and reports values outside of it', () => {
  // On a scale of five, only whole numbers from 1 to 5 fill stars. A fraction such as “4,5” fills
  // none rather than being rounded.
  const typedStars = ['1', '5', '4,5', '0', '6', ''];
  expect(typedStars.map((typed) => countFilledStars(typed, 5))).toEqual([1, 5, 0, 0, 0, 0]);
  const numeric = nota({ nota_maxima: 10, classificacao_descricao_maxima: ' Ótimo ' });
  // Only the described end of the scale appears in the caption, with the spaces around its text
  // trimmed.
  expect(ratingScaleCaption(numeric)).toBe('10: Ótimo');
  const stars = nota({
    nota_modo_entrada: 'ESTRELAS',
    nota_maxima: 5,
    classificacao_descricao_minima: 'Ruim',
  });
  // The lower end of a star scale is 1, while the numeric rating below accepts values from 0.
  expect(ratingScaleCaption(stars)).toBe('1: Ruim');
  // An empty field is no mistake, and “7,5” shows that a numeric rating may have a decimal comma.
  expect(['', 'x', '7,5', '11'].map((typed) => ratingErrorText(numeric, typed))).toEqual([
    '',
    'Informe um valor numérico válido.',
    '',
    'Informe uma nota entre 0 e 10.',
  ]);
});

/** Fake time field with only what the listener uses. */
class TimeField extends EventTarget {
  value = '08:00';
  disabled = false;
  validity = { valid: true } as ValidityState;

  tell(...events: string[]) {
    for (const event of events) this.dispatchEvent(new Event(event));
  }
  /**
   * Sets value and validity before sending the event, as a listener reads both from the field.
   */
  type(value: string, isValid = true) {
    this.value = value;
    this.validity = { valid: isValid } as ValidityState;
    this.tell('input');
  }
}

test('saves a time field only when its time is complete and valid, or when it is empty', () => {
  const field = new TimeField();
  const committed: string[] = [];
  const detach = attachTimeCommitListener(field as unknown as HTMLInputElement, (time) =>
    committed.push(time),
  );

  // Entering and leaving the field without typing must not save the 08:00 that it already holds.
  field.tell('focus', 'blur');
  // Half a time: the value is empty, but the field is invalid, so it must not pass for a cleared
  // one.
  field.type('', false);
  field.tell('change');
  // The fake field calls this valid, so the listener has to reject the impossible hour by the text
  // itself.
  field.type('25:00');
  field.tell('change');
  expect(committed).toEqual([]);

  field.type('09:30');
  // Both events follow one entry, yet the time is committed once.
  field.tell('change', 'blur');
  field.type('');
  // An emptied field is committed on leaving it, without a change event.
  field.tell('blur');
  expect(committed).toEqual(['09:30', '']);

  // a value that the program sets isn't committed, as nobody typed it
  field.value = '10:00';
  field.tell('focus', 'blur', 'change');
  detach();
  field.type('11:00');
  field.tell('change');
  expect(committed).toEqual(['09:30', '']);
});
