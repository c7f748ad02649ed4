/**
 * Imports users from a spreadsheet. The preview plans each row with the same function, so that the import does what it
 * has shown.
 */
import type { UserSave } from '../../../../src/client/records/people/user';
import type { UserImportPreview } from '../../../../src/client/records/people/userImport';
import type { ImportAction } from '../../../../src/client/records/recordImport';
import { foldTextPtBr } from '../../../../src/text/foldText';
import { type Caller, findPortalLink } from '../../access';
import { findAccountByEmail, type Portal } from '../../data/backendData';
import type { Account, PortalLink } from '../../data/people';
import { refusedValue } from '../../http/failures';
import { buildImportPreview, findDuplicates, formatRowError, isClearMark } from '../../http/recordImport';
import type { SheetRow } from '../../http/spreadsheets';
import type { Service } from '../../service';
import type { Member } from '../members';
import { addUser, assertCodeIsFree, assertMayChangeStatus, changeUser, readUser } from './saving';

/**
 * The keys are the fields of a user and the values are the sheet's headings. The same map serves
 * reading, the list of headings and the error texts, so a heading is changed in one place.
 */
const COLUMNS = {
  codigo_identificacao: 'Código',
  nome: 'Nome',
  email: 'E-mail',
  telefone: 'Telefone',
  ativo: 'Status no portal',
};

export const IMPORT_HEADINGS = Object.values(COLUMNS);
export const REQUIRED_HEADINGS = [COLUMNS.email];

/**
 * `acao` tells the cases apart: an error has no user, and only people already linked to the Portal
 * come with a `member`. A new action has to be handled in the preview and in `importUser`.
 */
type RowPlan =
  | { acao: 'ERRO'; erro: string }
  | { acao: 'CRIAR'; user: UserSave; avisos: string[] }
  | { acao: 'ATUALIZAR' | 'SEM_ALTERACAO'; user: UserSave; avisos: string[]; member: Member };

export type Planner = (row: SheetRow) => RowPlan;

/**
 * Lower case makes two spellings of one address count as the same, both for duplicates and for
 * finding the account.
 */
const emailOf = (row: SheetRow) => row.cell(COLUMNS.email)?.toLowerCase() ?? null;
const codeOf = (row: SheetRow) => row.cell(COLUMNS.codigo_identificacao);

/** Returns the function that decides what happens to each row. It finds existing users by e-mail. */
export function createUserImportPlanner({ data }: Service, caller: Caller, rows: SheetRow[]): Planner {
  const { portal } = caller;
  // Duplicates are collected over the whole sheet before any row is planned. Every row with a
  // repeated value then fails, not just the second, as nothing tells which one is meant.
  const emails = findDuplicates(rows.map(emailOf));
  const codes = findDuplicates(rows.map(codeOf));
  return (row) => {
    // The checks below throw, and the catch turns the failure into the plan of this row alone, so
    // one bad row does not stop the others from being planned.
    try {
      if (emails.has(emailOf(row))) throw refusedValue('O e-mail está repetido na planilha.');
      if (codes.has(codeOf(row))) throw refusedValue('O código está repetido na planilha.');
      const account = findAccountByEmail(data, emailOf(row) ?? '');
      const link = account && findPortalLink(account, portal);
      const written = readUserRow(row, account, link);
      const user = keepForeignAccountTexts(portal, account, written);
      assertCodeIsFree(data, portal, user);
      // Compares what the sheet asked for with what will be saved. The warning appears only if the
      // sheet has another name or phone than the account; blank cells were already filled with the
      // stored values.
      const avisos =
        user.nome !== written.nome || user.telefone !== written.telefone ? [FOREIGN_ACCOUNT] : [];
      // An account that exists but has no link to this Portal is also a CRIAR: `addUser` then
      // links that account instead of making a second one.
      if (!account || !link) return { acao: 'CRIAR', user, avisos };
      const member = { account, link };
      // The same check runs again when the user is saved. Calling it here lets the preview show a
      // refused deactivation as an error of the row.
      assertMayChangeStatus(data, caller, member, user.ativo);
      return { acao: hasChanges(user, member) ? 'ATUALIZAR' : 'SEM_ALTERACAO', user, avisos, member };
    } catch (failure) {
      return { acao: 'ERRO', erro: formatRowError(failure, COLUMNS) };
    }
  };
}

const FOREIGN_ACCOUNT = 'A conta é de outro Portal: nome e telefone não mudam.';

/** Keeps the stored name and phone if the account's main Portal is another one, which alone may change them. */
function keepForeignAccountTexts(portal: Portal, account: Account | undefined, user: UserSave): UserSave {
  // The first link of an account marks its main Portal. A new account, or one whose first link is
  // to this Portal, takes the texts of the sheet.
  if (!account || account.vinculos[0]?.empresa_id === portal.id) return user;
  return { ...user, nome: account.nome, telefone: account.telefone };
}

/** A blank cell keeps the stored value. */
function readUserRow(row: SheetRow, account: Account | undefined, link: PortalLink | undefined): UserSave {
  // With 123 stored, a blank cell gives 123, a cell with 456 gives 456, and the clear mark gives
  // null. The mark is tested first, as it would otherwise be saved as text.
  const cell = (heading: string, stored: string | null | undefined) => {
    const text = row.cell(heading);
    return isClearMark(text) ? null : (text ?? stored ?? null);
  };
  // Goes through the reader that also checks a user's saved form, so both follow the same rules.
  // The e-mail has no stored fallback, since the row's account is found by it.
  return readUser({
    codigo_identificacao: cell(COLUMNS.codigo_identificacao, link?.codigo_identificacao),
    nome: cell(COLUMNS.nome, account?.nome),
    email: row.cell(COLUMNS.email),
    telefone: cell(COLUMNS.telefone, account?.telefone),
    ativo: readStatus(row.cell(COLUMNS.ativo)) ?? link?.ativo ?? true,
  });
}

/**
 * Null means a blank cell, which lets the caller fall back to the link's status, or to active for
 * a new link. Text other than the two words fails the row.
 */
function readStatus(cell: string | null): boolean | null {
  if (cell === null) return null;
  const status = foldTextPtBr(cell);
  if (status !== 'ativo' && status !== 'inativo') throw refusedValue('Informe Ativo ou Inativo.', 'ativo');
  return status === 'ativo';
}

/**
 * The e-mail is left out, as the account was found by it.
 */
const hasChanges = (user: UserSave, { account, link }: Member) =>
  user.nome !== account.nome ||
  user.telefone !== account.telefone ||
  user.codigo_identificacao !== link.codigo_identificacao ||
  user.ativo !== link.ativo;

/**
 * Shows the cells as the sheet has them, not the values that result once stored ones are filled
 * in.
 */
export const previewUserImport = (rows: SheetRow[], planRow: Planner): UserImportPreview =>
  buildImportPreview(
    rows.map((row) => {
      const plan = planRow(row);
      return {
        linha: row.linha,
        acao: plan.acao,
        nome: row.cell(COLUMNS.nome),
        email: row.cell(COLUMNS.email),
        codigo: row.cell(COLUMNS.codigo_identificacao),
        telefone: row.cell(COLUMNS.telefone),
        status: row.cell(COLUMNS.ativo),
        erros: plan.acao === 'ERRO' ? [plan.erro] : [],
        avisos: plan.acao === 'ERRO' ? [] : plan.avisos,
      };
    }),
  );

/**
 * Rows with ERRO or SEM_ALTERACAO write nothing and only return their action. Adding and changing
 * repeat their own checks, so a plan can still fail here if rows written before it took the same
 * code.
 */
export function importUser(service: Service, caller: Caller, plan: RowPlan): ImportAction {
  if (plan.acao === 'CRIAR') addUser(service, caller, plan.user);
  if (plan.acao === 'ATUALIZAR') changeUser(service, caller, plan.member, plan.user);
  return plan.acao;
}
