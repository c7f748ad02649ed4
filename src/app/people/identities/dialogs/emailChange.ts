export interface EmailChange {
  email: string;
  motivo: string;
  confirmacao: string;
}

export const MAX_EMAIL_LENGTH = 254;
export const MAX_REASON_LENGTH = 500;
export const EMAIL_CHANGE_WORD = 'ALTERAR EMAIL';

/** Converts an address to the form that the server stores. */
export const normaliseEmail = (email: string) => email.trim().toLowerCase();

const ADDRESS = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

export function isNewEmail(email: string, present: string): boolean {
  const wanted = normaliseEmail(email);
  return ADDRESS.test(wanted) && wanted !== normaliseEmail(present);
}

/** The confirmation must match exactly, to prevent accidental changes. */
export function isValidEmailChange({ email, motivo, confirmacao }: EmailChange, present: string): boolean {
  const reason = motivo.trim();
  return (
    isNewEmail(email, present) &&
    reason !== '' &&
    reason.length <= MAX_REASON_LENGTH &&
    confirmacao === EMAIL_CHANGE_WORD
  );
}
