export interface EmailChange {
  email: string;
  motivo: string;
  confirmacao: string;
}

export const LONGEST_EMAIL = 254;
export const LONGEST_REASON = 500;
export const EMAIL_CHANGE_WORD = 'ALTERAR EMAIL';

/** Converts an address to the form that the server stores. */
export const normalEmail = (email: string) => email.trim().toLowerCase();

const ADDRESS = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

export function isNewEmail(email: string, present: string): boolean {
  const wanted = normalEmail(email);
  return ADDRESS.test(wanted) && wanted !== normalEmail(present);
}

/** The confirmation must match exactly, to prevent accidental changes. */
export function mayChangeEmail({ email, motivo, confirmacao }: EmailChange, present: string): boolean {
  const reason = motivo.trim();
  return (
    isNewEmail(email, present) &&
    reason !== '' &&
    reason.length <= LONGEST_REASON &&
    confirmacao === EMAIL_CHANGE_WORD
  );
}
