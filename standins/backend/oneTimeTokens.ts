/*
 * Issues, reads and revokes tokens that each serve one purpose. The caller gets the random text,
 * while the record is stored under the hash of that text, so every lookup by text has to hash it
 * again. Expiry only makes readOneTimeToken refuse a token; the record itself stays in the map
 * until one of the revoke functions here deletes it.
 */
import { DAY, MINUTE } from './clock';
import type { OneTimeToken } from './data/sessions';
import type { Service } from './service';
import { hashToken, randomToken } from './tokens';

const LIFETIME: Record<OneTimeToken['para'], number> = {
  ESCOLHER_PORTAL: 10 * MINUTE,
  RECUPERAR_SESSAO: 5 * MINUTE,
  DEFINIR_SENHA: 3 * DAY,
};

type Purpose = OneTimeToken['para'];
type TokenFor<P extends Purpose> = Extract<OneTimeToken, { para: P }>;
/** A token without its expiry, which depends on the token's purpose. */
type NewToken = { [P in Purpose]: Omit<TokenFor<P>, 'valido_ate'> }[Purpose];

export function issueOneTimeToken({ data, clock }: Service, token: NewToken): string {
  const text = randomToken();
  data.oneTimeTokens.set(hashToken(text), {
    ...token,
    valido_ate: clock.now() + LIFETIME[token.para],
  } as OneTimeToken);
  return text;
}

/** Returns the record of a token that is still valid. The token stays usable until it is revoked. */
export function readOneTimeToken<P extends Purpose>(
  { data, clock }: Service,
  purpose: P,
  text: string,
): TokenFor<P> | null {
  // An unknown text, another purpose and an expired token all give null, so callers can't tell
  // them apart. At exactly `valido_ate` the token has already expired.
  const token = data.oneTimeTokens.get(hashToken(text));
  return token?.para === purpose && clock.now() < token.valido_ate ? (token as TokenFor<P>) : null;
}

export function revokeOneTimeToken({ data }: Service, text: string): void {
  data.oneTimeTokens.delete(hashToken(text));
}

export function revokeOneTimeTokensOf({ data }: Service, accountId: string, ...purposes: Purpose[]): void {
  for (const [hash, token] of data.oneTimeTokens) {
    // A Map allows deleting the current entry during iteration without skipping others. Without
    // purposes nothing is deleted.
    if (token.usuario_id === accountId && purposes.includes(token.para)) data.oneTimeTokens.delete(hash);
  }
}
