/**
 * Sorts names as Brazilian readers expect: "Loja 2" before "Loja 10", "São" next to "Sao". All lists share this
 * collator, as creating one takes longer than comparing a thousand names.
 */
export const ROUTINE_TEXT_COLLATOR = new Intl.Collator('pt-BR', { numeric: true, sensitivity: 'base' });
