import { type TargetChoice, targetChoice } from '../../../client/records/targetChoice';
import { read } from '../../../text/data/door';

export const targetWith = (changed: Partial<TargetChoice> & { id: string }) =>
  read(targetChoice, { nome: `Loja ${changed.id}`, ...changed }) as TargetChoice;
