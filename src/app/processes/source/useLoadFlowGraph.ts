/**
 * Loads the process in the page's address, or the one that uses the form. If there is none, or the user may not see
 * processes, loads the chain of forms that are connected by automation.
 */
import { type UseQueryResult, useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { FlowGraph } from '../../../form/records/processRecords';
import { isUuid } from '../../../text/data/identifiers';
import { useAuth } from '../../core/session/authContext';
import { showFailure } from '../../core/widgets/notices/notice';
import { isTransientFailure } from '../../runner/saving/operationErrors';
import { buildRevisionBadge, buildRevisionGraph, type RevisionBadge } from '../graph/revisionFlow';
import {
  explainProcessLinksLoadFailure,
  explainProcessLoadFailure,
  NO_REVISION_IN_FORCE,
} from './failureTexts';
import { formProcessLinksQuery, processRevisionQuery } from './flowQueries';
import { groupLinksByProcess, type LinkedProcess } from './processLinks';
import { type Depth, useLoadConnectedForms } from './useLoadConnectedForms';

interface FlowRequest {
  open: boolean;
  formId: string;
  /** Ids from the page's address, if valid. */
  processId: string | null;
  revisionId: string | null;
  /** Chosen by the user if several processes use the form. */
  chosenProcessId: string | null;
  /** Number of levels that the user has chosen to see for this form. */
  chosenDepth: Depth | null;
}

export interface FlowSource {
  /** All levels, even those that `depth` hides. */
  graph: FlowGraph | null;
  /** Changes when another process or form is shown. */
  key: string;
  isProcess: boolean;
  depth: Depth;
  deepestLevel: number;
  title: string | null;
  badge: RevisionBadge | null;
  processes: LinkedProcess[];
  processCount: number;
  hasSeveralProcesses: boolean;
  mustChooseProcess: boolean;
  isLoading: boolean;
  isFetching: boolean;
  failure: FlowFailure | null;
  refresh(): void;
}

interface FlowFailure {
  /** Null if the reason is unknown. */
  message: string | null;
  isRevisionMissing: boolean;
}

export function useLoadFlowGraph(request: FlowRequest): FlowSource {
  const { open, formId, chosenProcessId, chosenDepth } = request;
  const mayView = useAuth().hasPermission('PROCESSOS_VISUALIZAR');
  const namedId = isUuid(request.processId) ? request.processId : null;
  const revisionId = isUuid(request.revisionId) ? request.revisionId : null;

  const isSearched = !namedId && mayView;
  const uses = useQuery({ ...formProcessLinksQuery(formId), enabled: open && isSearched });
  const links = isSearched ? uses.data : undefined;
  const processes = useMemo(() => (links ? groupLinksByProcess(links) : []), [links]);
  // if no link has a process id, there is no process to open
  const processCount = processes.length > 0 ? (links?.totais.processos ?? 0) : 0;
  const hasSeveralProcesses = processCount > 1;
  const foundId = chosenProcessId ?? (hasSeveralProcesses ? undefined : processes[0]?.id);
  const processId = namedId ?? (links && foundId) ?? null;

  const process = useQuery({
    ...processRevisionQuery(processId ?? '', revisionId, mayView),
    enabled: open && processId !== null,
  });
  const revision = processId ? process.data : undefined;
  const flow = useMemo(() => (revision ? buildRevisionGraph(revision, formId) : null), [revision, formId]);

  const isChain = !namedId && (!mayView || (links !== undefined && processCount === 0));
  const chain = useLoadConnectedForms(formId, open && isChain, chosenDepth);

  const shown = processId ? [process] : isChain ? chain.queries : [];
  const asked = isSearched ? [uses, ...shown] : shown;
  const failed = asked.find((query) => query.isError && !isOldDataKept(query));
  const failure = failed ? toFlowFailure(failed.error) : null;
  function toFlowFailure(error: Error | null): FlowFailure {
    if (failed === uses) return { message: explainProcessLinksLoadFailure(error), isRevisionMissing: false };
    if (failed !== process) return { message: null, isRevisionMissing: false };
    const message = explainProcessLoadFailure(error, revisionId);
    return { message, isRevisionMissing: message === NO_REVISION_IN_FORCE };
  }

  return {
    graph: processId ? flow : isChain ? chain.graph : null,
    key: processId ? `${processId}:${revisionId ?? ''}` : formId,
    isProcess: processId !== null,
    depth: processId ? 'complete' : chain.depth,
    deepestLevel: chain.deepestLevel,
    title: revision?.processo.nome ? `Processo: ${revision.processo.nome}` : null,
    badge: revision ? buildRevisionBadge(revision) : null,
    processes,
    processCount,
    hasSeveralProcesses,
    mustChooseProcess: hasSeveralProcesses && !processId && !failure,
    isLoading: asked.some(({ isLoading }) => isLoading),
    isFetching: asked.some(({ isFetching }) => isFetching),
    failure,
    refresh() {
      const stale = failed === uses || shown.length === 0 ? [uses] : shown;
      for (const query of stale) void query.refetch().then(showReloadFailure);
    },
  };
}

/** If reloading fails for a transient reason, the old data stays visible. */
const isOldDataKept = ({ data, error }: UseQueryResult) => data !== undefined && isTransientFailure(error);

/** If the old data stays visible, shows the error as a notice; else the viewer shows it. */
function showReloadFailure(query: UseQueryResult): void {
  if (query.isError && isOldDataKept(query)) showFailure(query.error);
}
