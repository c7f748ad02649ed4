/** Pattern of the short code by which users identify a form. */
export const FORM_CODE_PATTERN = /^[a-z0-9][a-z0-9._-]{0,29}$/i;

export const FORM_CODE_HINT =
  'Use até 30 caracteres: letras, números, ponto, hífen ou sublinhado, sem espaços.';
