import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import type { SessionRecord } from '../../../client/records/account';
import type { AuditEvent } from '../../../client/records/audit';
import { SessionStore } from '../../../client/session/sessionStore';
import { ExportRefusal } from '../../core/grid/exports/exportRefusal';
import { decideExportVolume } from '../../core/grid/exports/exportVolume';
import {
  type GridExportSource,
  NOTHING_TO_EXPORT,
  saveGridPdf,
  saveGridSpreadsheet,
} from '../../core/grid/exports/gridExport';
import { ListChangedError } from '../../core/grid/exports/readAllPages';
import { type ExportKind, useExportPanelState } from '../../core/grid/exports/useExportPanelState';
import { useAuth } from '../../core/session/authContext';
import type { useAuditList } from './useAuditList';

const FAILURE_TEXTS: Record<ExportKind, string> = {
  pdf: 'Não foi possível gerar o PDF de Auditoria. Tente novamente.',
  spreadsheet: 'Não foi possível exportar a planilha de Auditoria. Tente novamente.',
};

/** Identifies the user, Portal and roles that decide which events the server returns. */
function serializeUserAccess(session: SessionRecord | null): string {
  const { id, empresa_id, papeis_globais = [] } = session?.user ?? {};
  return [id, empresa_id, ...papeis_globais].join('|');
}

/**
 * Exports the audit log. New events arrive while the pages are read, so only those up to the start are exported. The
 * export is cancelled if events would be missing, or if the user's access changes.
 */
export function useAuditExport({ list, columns, seesPortals, summary }: ReturnType<typeof useAuditList>) {
  const { session } = useAuth();
  const queryClient = useQueryClient();
  const exporting = useExportPanelState();
  const [question, setQuestion] = useState({ open: false, message: '', onConfirm() {} });

  const access = serializeUserAccess(session);
  // biome-ignore lint/correctness/useExhaustiveDependencies: cancels the export only on unmount or changed access
  useEffect(
    () => () => {
      const isSame = serializeUserAccess(SessionStore.get()) === access;
      exporting.cancel(isSame ? undefined : new ExportRefusal(ACCESS_CHANGED_TEXT));
    },
    [access],
  );

  async function readAllEvents(signal: AbortSignal): Promise<AuditEvent[]> {
    const now = new Date().toISOString();
    const { data_fim: chosenEnd = '' } = list.params as { data_fim?: string };
    try {
      const events = await list.readAll(signal, {
        params: { data_fim: chosenEnd && chosenEnd < now ? chosenEnd : now },
        checkVolume: (total) => confirmVolume(total, signal),
      });
      if (events.length === 0) throw new ExportRefusal(NOTHING_TO_EXPORT);
      return events;
    } catch (failure) {
      throw failure instanceof ListChangedError ? new ExportRefusal(EVENTS_CHANGED_TEXT) : failure;
    }
  }

  /**
   * Asks the user to confirm a large export, and resolves after their decision. If they decline, the export is already
   * cancelled.
   */
  async function confirmVolume(total: number, signal: AbortSignal): Promise<void> {
    // plus one, as reports have an extra column with row numbers
    const { status, recordCount, cellCount } = decideExportVolume(total, columns.visible.length + 1);
    const volume = `${recordCount} registros e ${cellCount} células`;
    if (status === 'blocked') {
      throw new ExportRefusal(
        `O relatório possui ${volume}, acima do limite permitido. Use a busca ou os filtros para reduzi-lo.`,
      );
    }
    if (status === 'allowed') return;
    const message = `O relatório contém ${volume} e pode levar alguns instantes para ser gerado. Deseja continuar?`;
    await new Promise<void>((decide) => {
      signal.addEventListener('abort', () => decide());
      setQuestion({ open: true, message, onConfirm: decide });
    });
    setQuestion((asked) => ({ ...asked, open: false }));
  }

  function save(kind: ExportKind) {
    const source: GridExportSource<AuditEvent> = {
      title: 'Auditoria',
      columns: columns.visible,
      recordCount: list.total,
      loadRows: readAllEvents,
      filters: summary,
      acrossPortals: seesPortals ? 'Escopo global — Portais permitidos' : undefined,
    };
    return exporting.run(
      kind,
      async (signal) => {
        if (kind === 'spreadsheet') await saveGridSpreadsheet(source, signal);
        else if (session) await saveGridPdf(source, session, queryClient, signal);
      },
      FAILURE_TEXTS[kind],
    );
  }

  return {
    exporting,
    onSpreadsheet: () => save('spreadsheet'),
    onPdf: () => save('pdf'),
    onCancel: () => exporting.cancel(),
    question: { ...question, onCancel: () => exporting.cancel() },
  };
}

const ACCESS_CHANGED_TEXT = 'O contexto de acesso mudou durante a exportação. Gere o arquivo novamente.';
const EVENTS_CHANGED_TEXT = 'O conjunto da Auditoria mudou durante a exportação. Gere o arquivo novamente.';
