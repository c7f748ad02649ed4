/*
 * Builds targets for tests by parsing them with the real schema, with a name made from the id
 * unless one is given.
 */
import { type TargetChoice, targetChoice } from '../../../client/records/targetChoice';
import { parse } from '../../../text/data/schema';

export const targetWith = (changed: Partial<TargetChoice> & { id: string }) =>
  parse(targetChoice, { nome: `Loja ${changed.id}`, ...changed }) as TargetChoice;
