/**
 * Names in the order in which a Brazilian reader looks for them: "Loja 2" before "Loja 10", "São" beside "Sao".
 * One collator for all lists, as building one costs more than comparing a thousand names.
 */
export const ROUTINE_TEXT_COLLATOR = new Intl.Collator('pt-BR', { numeric: true, sensitivity: 'base' });
