/*
 * Turns fields of a target into one text: city and state around a slash, classification names
 * separated by commas.
 */
import type { TargetRecord } from '../../client/records/target';
import { joinOrDash } from '../../text/cells';

export const cityStateText = ({ cidade, estado }: Pick<TargetRecord, 'cidade' | 'estado'>) =>
  joinOrDash([cidade, estado], '/');

export const classificationNamesText = ({ classificacoes }: Pick<TargetRecord, 'classificacoes'>) =>
  joinOrDash(
    classificacoes.map(({ nome }) => nome),
    ', ',
  );
