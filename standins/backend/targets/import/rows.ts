/** Reads one row of the spreadsheet: a new target, or changes to the one with the same code. */
import type { TargetImportMode } from '../../../../src/client/records/targetImport';
import { foldTextPtBr } from '../../../../src/text/foldText';
import { type Caller, findPortalLink } from '../../access';
import type { BackendData, Portal } from '../../data/backendData';
import { currentResponsibleLinks, type Target } from '../../data/targets';
import { refusedValue } from '../../http/failures';
import { isClearMark } from '../../http/recordImport';
import type { SheetRow } from '../../http/spreadsheets';
import type { Service } from '../../service';
import { FIELD_LABELS, TARGET_FIELDS, type TargetField } from '../fields';
import { assertCodeIsFree, assertMayChangeLinks, readTarget, type TargetMembers } from '../saving';
import { targetAccessOf } from '../targetAccess';
import { splitCell, withMainResponsible, withOtherResponsibles } from './links';

export const COLUMNS = {
  code: FIELD_LABELS.codigo_externo,
  name: FIELD_LABELS.nome,
  classifications: 'Classificações',
  principal: 'Responsável principal',
  others: 'Responsáveis',
  status: 'Status',
};

export const IMPORT_HEADINGS = [
  ...TARGET_FIELDS.map((field) => FIELD_LABELS[field]),
  COLUMNS.classifications,
  COLUMNS.principal,
  COLUMNS.others,
  COLUMNS.status,
];

/**
 * Classifications and responsible users each follow their own mode. For classifications,
 * `ADICIONAR` keeps the present ones, and any other mode drops the active ones that the cell
 * doesn't name.
 */
export interface ImportModes {
  classifications: TargetImportMode;
  responsibles: TargetImportMode;
}

export interface TargetChange {
  /** The target that the row changes, or null if it creates one. */
  target: Target | null;
  /**
   * A complete set, not just the changed fields, as blank cells were already filled in from the
   * target.
   */
  members: TargetMembers;
}

/** Throws if the row has an error. Users and classifications that the caller may not remove always stay. */
export function readTargetRow(
  service: Service,
  caller: Caller,
  row: SheetRow,
  modes: ImportModes,
): TargetChange {
  const { data } = service;
  const code = row.cell(COLUMNS.code);
  const reach = targetAccessOf(data, caller);
  // Searches only the targets that the caller may see. The code of a hidden target gives null
  // here, so the row counts as a new target until `assertCodeIsFree`, which searches the whole
  // portal, refuses it with a conflict.
  const target =
    [...caller.portal.alvos.values()].find(
      (candidate) => candidate.codigo_externo === code && reach.maySee(candidate),
    ) ?? null;
  // The row is put into the shape of a request body, so that it passes the same number ranges and
  // role checks as the client's form.
  const members = readTarget({
    ...Object.fromEntries(TARGET_FIELDS.map((field) => [field, readFieldValue(row, field, target)])),
    ativo: readStatus(row.cell(COLUMNS.status), target),
    classificacao_ids: readClassifications(caller.portal, row, target, modes.classifications),
    responsaveis: readResponsibles(data, caller.portal, row, target, modes.responsibles, reach.mayLink),
  });
  assertMayChangeLinks(service, caller, target, members);
  assertCodeIsFree(caller, target, members.codigo_externo);
  return { target, members };
}

const NUMBERS: TargetField[] = ['latitude', 'longitude', 'raio_tolerancia_metros'];

/** A blank cell keeps the stored value. */
function readFieldValue(row: SheetRow, field: TargetField, target: Target | null): string | number | null {
  const cell = row.cell(FIELD_LABELS[field]);
  if (cell === null) return target?.[field] ?? null;
  if (isClearMark(cell)) return null;
  if (!NUMBERS.includes(field)) return cell;
  // Accepts a decimal comma: "-23,55" becomes -23.55. Only the first comma is replaced, so
  // "1,234,5" becomes "1.234,5", which isn't a number and is refused.
  const number = Number(cell.replace(',', '.'));
  if (!Number.isFinite(number)) throw refusedValue(`"${cell}" não é um número.`, field);
  return number;
}

function readStatus(cell: string | null, target: Target | null): boolean {
  // A new target without a status is active.
  if (cell === null) return target?.ativo ?? true;
  const status = foldTextPtBr(cell);
  if (status !== 'ativo' && status !== 'inativo') throw refusedValue('O status é Ativo ou Inativo.');
  return status === 'ativo';
}

function readClassifications(portal: Portal, row: SheetRow, target: Target | null, mode: TargetImportMode) {
  const cell = row.cell(COLUMNS.classifications);
  const present = target?.classificacao_ids ?? [];
  const names = splitCell(cell);
  if (!names) return present;
  // Only active classifications can be named. The name of an inactive one is refused even if the
  // target already has it.
  const ids = names.map((name) => {
    const found = [...portal.classificacoes.values()].find(
      ({ nome, ativo }) => ativo && foldTextPtBr(nome) === foldTextPtBr(name),
    );
    if (!found) throw refusedValue(`A classificação "${name}" não existe ou está inativa.`);
    return found.id;
  });
  // A clear mark overrides `ADICIONAR`, or it would remove nothing.
  const keepsAll = mode === 'ADICIONAR' && !isClearMark(cell);
  // Inactive or unknown classifications stay in either mode, because `assertMayChangeLinks` would
  // refuse the row if they were gone. With a present, b present but inactive, and c named in the
  // row, the result is [b, c], or [a, b, c] with `ADICIONAR`.
  const kept = present.filter((id) => keepsAll || !portal.classificacoes.get(id)?.ativo);
  return [...new Set([...kept, ...ids])];
}

function readResponsibles(
  data: BackendData,
  portal: Portal,
  row: SheetRow,
  target: Target | null,
  mode: TargetImportMode,
  mayUnlink: (userId: string) => boolean,
) {
  // Finds a person by the code in their link to this portal, and refuses the row if nobody has it.
  const idOf = (code: string) => {
    for (const account of data.accounts.values()) {
      if (findPortalLink(account, portal)?.codigo_identificacao === code) return account.id;
    }
    throw refusedValue(`Não há ninguém com o código "${code}".`);
  };
  const [principalCell, othersCell] = [row.cell(COLUMNS.principal), row.cell(COLUMNS.others)];
  // Starts from the current links alone. Former ones are left out, as `appendFormerLinks` carries
  // them over from the stored target when the change is saved.
  let links = target
    ? currentResponsibleLinks(target).map(({ usuario_id, papel }) => ({ usuario_id, papel }))
    : [];
  // The main responsible user is set first, so that `withOtherResponsibles` works on a list that
  // already has the new one. A blank cell skips this step, while a clear mark passes null.
  if (principalCell !== null) {
    links = withMainResponsible(links, isClearMark(principalCell) ? null : idOf(principalCell));
  }
  const others = splitCell(othersCell)?.map(idOf);
  if (!others) return links;
  // A clear mark forces `REDEFINIR`, so it also takes effect when the import was set to add.
  return withOtherResponsibles(links, others, isClearMark(othersCell) ? 'REDEFINIR' : mode, mayUnlink);
}
