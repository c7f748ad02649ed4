/** Accounts of the whole platform. A user has one account, with one e-mail, for any number of Portals. */
import { randomUUID } from 'node:crypto';
import { findAccountByEmail } from '../data/backendData';
import type { Account } from '../data/people';
import type { Body } from '../http/body';
import { refusedValue } from '../http/failures';
import type { Service } from '../service';

const LONGEST_EMAIL = 254;

export function readEmail(body: Body): string {
  // Lower-cased before it is checked and returned, so spellings that differ only in case give the
  // same text.
  const email = body.text('email').toLowerCase();
  if (email.length > LONGEST_EMAIL || !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) {
    throw refusedValue('Informe um e-mail válido.', 'email');
  }
  return email;
}

export function createAccount(
  { data, clock }: Service,
  facts: Pick<Account, 'nome' | 'email'> & Partial<Account>,
): Account {
  // Checked before anything is stored, so a refusal leaves the data unchanged. The e-mail is
  // looked up as it is given here; it is readEmail that lower-cases it.
  if (findAccountByEmail(data, facts.email))
    throw refusedValue('Já existe uma conta com este e-mail.', 'email');
  const now = clock.timestamp();
  // `facts` comes last, so its fields replace these defaults, even `id` or `created_at`. If it has
  // no `senha`, the password stays null, and isCorrectPassword then refuses every input.
  const account: Account = {
    id: randomUUID(),
    telefone: null,
    senha: null,
    bloqueio: null,
    papeis_globais: [],
    foto: null,
    vinculos: [],
    ultimo_login_em: null,
    created_at: now,
    updated_at: now,
    ...facts,
  };
  data.accounts.set(account.id, account);
  return account;
}

/** Who blocked an account on the whole platform, when and why. */
export function blockDetails({ accounts }: Service['data'], { bloqueio }: Account) {
  // Name and e-mail come from the blocker's account as it is now, since the block stores only the
  // id.
  const blocker = accounts.get(bloqueio?.por_usuario_id ?? '');
  return {
    bloqueio_motivo: bloqueio?.motivo ?? '',
    bloqueio_em: bloqueio?.em ?? '',
    bloqueado_por_nome: blocker?.nome ?? '',
    bloqueado_por_email: blocker?.email ?? '',
  };
}
